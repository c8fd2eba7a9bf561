import CloseRounded from '@mui/icons-material/CloseRounded';
import PauseRounded from '@mui/icons-material/PauseRounded';
import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import GlobalStyles from '@mui/material/GlobalStyles';
import IconButton from '@mui/material/IconButton';
import Paper from '@mui/material/Paper';
import Slide from '@mui/material/Slide';
import { type ComponentType, useCallback, useEffect } from 'react';
import { showNotice } from '../kit/notice';
import { ThemedIconButton } from '../kit/themed-icon-button';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { type PlayerTrackMenuProps, useMediaPlayerStore } from './media-player-store';
import { PlayerTrackInfo } from './player-track-info';
import { SeekBar } from './seek-bar';
import { type MediaFailure, useMediaElement } from './use-media-element';
import { VolumeControl } from './volume-control';

const NOTICES_ABOVE_THE_BAR = { '.notistack-SnackbarContainer': { marginBottom: 'var(--media-player-height, 0px)' } };

interface MediaPlayerBarProps {
  /** Where the bar begins in a wide window, in pixels. */
  leftEdge: number;
  /** The menu of a track that belongs to the library. */
  TrackMenu: ComponentType<PlayerTrackMenuProps>;
}

/** The window's one player, at the bottom of every screen. */
export function MediaPlayerBar({ leftEdge, TrackMenu }: MediaPlayerBarProps) {
  const text = useText();
  const { isVisible, isPlaying, loadingTrack, currentTrack, togglePlayPause, hide } = useMediaPlayerStore();

  const onFailure = useCallback(
    (failure: MediaFailure, file: string) =>
      showNotice(text(failure === 'format' ? 'cannot-play-format' : 'cannot-play-file', { file }), 'error'),
    [text],
  );
  useMediaElement(onFailure);
  useEffect(() => {
    if (currentTrack) analytics.logPlayerTrackLoad(currentTrack.title, currentTrack.artist);
  }, [currentTrack]);

  const onToggle = () => {
    if (isPlaying) analytics.logPlayerPause();
    else analytics.logPlayerPlay();
    togglePlayPause();
  };
  const onClose = () => {
    analytics.logPlayerClose();
    hide();
  };

  return (
    <>
      <GlobalStyles styles={NOTICES_ABOVE_THE_BAR} />
      <Slide direction="up" in={isVisible} mountOnEnter unmountOnExit>
        <Paper
          component="section"
          aria-label={text('player')}
          square
          sx={{
            position: 'fixed',
            insetInline: { xs: 0, lg: `${leftEdge}px 0` },
            bottom: 0,
            zIndex: ({ zIndex }) => zIndex.modal - 1,
            display: 'flex',
            alignItems: 'center',
            gap: 2,
            height: { xs: 70, md: 80, xl: 90 },
            paddingInline: 2,
            borderTop: '1px solid',
            borderColor: 'divider',
            userSelect: 'none',
          }}
        >
          <PlayerTrackInfo TrackMenu={TrackMenu} />
          <ThemedIconButton
            variant="contained"
            shape="rounded"
            size="large"
            disabled={loadingTrack !== undefined}
            aria-label={text(isPlaying ? 'pause' : 'play')}
            onClick={onToggle}
          >
            {isPlaying ? <PauseRounded /> : <PlayArrowRounded />}
          </ThemedIconButton>
          <SeekBar />
          <VolumeControl />
          <IconButton aria-label={text('close-player')} onClick={onClose}>
            <CloseRounded />
          </IconButton>
        </Paper>
      </Slide>
    </>
  );
}
