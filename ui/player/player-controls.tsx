/*
 * Lays out the upper row of the player and runs two hooks that live as long as that row: the
 * keyboard shortcuts, and the link from the active loop to the media. The play button and the time
 * display take no props but read the shared media player store through selectors. A click goes
 * back into an action of that store, and the changed state then reaches whatever has selected it.
 * The track menu comes in from outside as a component and is handed on to the track info.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import OndemandVideoRounded from '@mui/icons-material/OndemandVideoRounded';
import PauseRounded from '@mui/icons-material/PauseRounded';
import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type ComponentType, useEffect } from 'react';
import { useShallow } from 'zustand/shallow';
import { ThemedIconButton } from '../kit/icons/themed-icon-button';
import { formatPlayTime } from '../kit/values/format-play-time';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { usePlayerKeyboardShortcuts } from './keys/use-player-keyboard-shortcuts';
import { usePlayerMarkers } from './markers/player-markers';
import { live, type PlayerTrackMenuProps, useMediaPlayerStore } from './media-player-store';
import { PlayerTrackInfo } from './player-track-info';
import { VolumeControl } from './volume-control';
import { WaveformSlot } from './waveform/waveform-slot';

/** The upper row of the player. */
export function PlayerControls({ TrackMenu }: { TrackMenu: ComponentType<PlayerTrackMenuProps> }) {
  const text = useText();
  usePlayerKeyboardShortcuts();
  useActiveLoop();
  // The selector boils the state down to one boolean, so the row renders again when the answer
  // flips and not with each change of the store. Without a track the optional chain gives
  // undefined, and the button for the video window stays away.
  const hasHiddenVideo = useMediaPlayerStore(
    ({ currentTrack, videoWindowOpen }) => currentTrack?.mediaKind === 'video' && !videoWindowOpen,
  );
  // Reads the store without subscribing to it, which suits actions. A value that changes would go
  // stale on the screen if it were read in this way.
  const { hide, setVideoWindowOpen } = useMediaPlayerStore.getState();

  const onClose = () => {
    analytics.logPlayerClose();
    hide();
  };
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 2, height: { xs: 70, md: 80, xl: 90 } }}>
      <PlayerTrackInfo TrackMenu={TrackMenu} />
      <PlayButton />
      <WaveformSlot />
      <TimeDisplay />
      <VolumeControl />
      {hasHiddenVideo && (
        <Tooltip title={text('video.show')}>
          <IconButton aria-label={text('video.show-window')} onClick={() => setVideoWindowOpen(true)}>
            <OndemandVideoRounded />
          </IconButton>
        </Tooltip>
      )}
      <IconButton aria-label={text('close-player')} onClick={onClose}>
        <CloseRounded />
      </IconButton>
    </Box>
  );
}

function PlayButton() {
  const text = useText();
  // The selector builds a new object on each run, so useShallow compares the two fields instead.
  // Without it, each change of the store, such as the moving time, would look like a new value.
  const { isPlaying, isLoading } = useMediaPlayerStore(
    useShallow((state) => ({ isPlaying: state.isPlaying, isLoading: state.loadingTrack !== undefined })),
  );
  const onToggle = () => {
    // The value is that of the last render, before the toggle, so a playing track logs a pause.
    if (isPlaying) analytics.logPlayerPause();
    else analytics.logPlayerPlay();
    useMediaPlayerStore.getState().togglePlayPause();
  };
  return (
    <ThemedIconButton
      variant="contained"
      shape="rounded"
      disabled={isLoading}
      aria-label={text(isPlaying ? 'pause' : 'play')}
      onClick={onToggle}
      sx={{ flexShrink: 0, width: { xs: 44, md: 48, xl: 56 }, height: { xs: 44, md: 48, xl: 56 } }}
    >
      {isPlaying ? <PauseRounded /> : <PlayArrowRounded />}
    </ThemedIconButton>
  );
}

function TimeDisplay() {
  // Selects the finished text and not the number: however often the time moves, this value calls
  // for a new render only when the text differs.
  const current = useMediaPlayerStore(({ currentTime }) => formatPlayTime(currentTime));
  // The total also sets the width of the current time. A hidden copy of it with no height holds
  // the box open, and a shorter time is aligned to the right in it.
  const total = useMediaPlayerStore(({ duration }) => formatPlayTime(duration));
  return (
    <Typography
      variant="body2"
      noWrap
      sx={{ flexShrink: 0, color: 'text.secondary', fontVariantNumeric: 'tabular-nums' }}
    >
      <Box component="span" sx={asWideAs(total)}>
        {current}
      </Box>
      {` / ${total}`}
    </Typography>
  );
}

/** The waveform beside it keeps its width when the tenth minute begins. */
const asWideAs = (text: string) => ({
  display: 'inline-block',
  textAlign: 'right',
  '&::before': { content: `"${text}"`, display: 'block', height: 0, visibility: 'hidden' },
});

/** Has the media play the active loop over and over. */
function useActiveLoop() {
  const { loops, track } = usePlayerMarkers();
  const isVisible = useMediaPlayerStore((state) => state.isVisible);
  // Takes the first active loop. With none, the empty object leaves both bounds undefined. The
  // effect depends on the two numbers and not on the loop object, so a new list with the same
  // bounds does not run it again.
  const { startMs, endMs } = loops.find(({ isActive }) => isActive) ?? {};
  // biome-ignore lint/correctness/useExhaustiveDependencies: a track has new media each time that it is shown.
  useEffect(() => {
    live.media?.loop(startMs !== undefined && endMs !== undefined ? { startMs, endMs } : undefined);
  }, [startMs, endMs, track, isVisible]);
}
