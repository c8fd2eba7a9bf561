import GlobalStyles from '@mui/material/GlobalStyles';
import Paper from '@mui/material/Paper';
import { AnimatePresence, motion } from 'motion/react';
import { type ComponentType, type MouseEvent, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { showNotice } from '../kit/notice';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { PlayerMarkers } from './markers/player-markers';
import { followEntries } from './media/follow-entries';
import type { MediaFailure } from './media/player-media';
import { type PlayerTrackMenuProps, useMediaPlayerStore } from './media-player-store';
import { PlayerControls } from './player-controls';
import { CueRail } from './rail/cue-rail';
import { ShortcutLegend } from './shortcut-legend';

const HEIGHT = '--media-player-height';
const NOTICES_ABOVE_THE_BAR = { '.notistack-SnackbarContainer': { marginBottom: `var(${HEIGHT}, 0px)` } };
const SLIDE = { type: 'spring', bounce: 0, duration: 0.5 } as const;

interface MediaPlayerBarProps {
  /** Where the bar begins in a wide window, in pixels. */
  leftEdge: number;
  /** The menu of a track that belongs to the library. */
  TrackMenu: ComponentType<PlayerTrackMenuProps>;
}

/** The window's one player, at the bottom of every screen. */
export function MediaPlayerBar({ leftEdge, TrackMenu }: MediaPlayerBarProps) {
  const text = useText();
  const isVisible = useMediaPlayerStore((state) => state.isVisible);
  const currentTrack = useMediaPlayerStore((state) => state.currentTrack);

  const tellFailure = useEffectEvent((failure: MediaFailure, file: string) =>
    showNotice(text(failure === 'format' ? 'cannot-play-format' : 'cannot-play-file', { file }), 'error'),
  );
  // Before the effects of what is in the bar: they expect the media to be there, also when a user signs in again.
  useLayoutEffect(() => followEntries((failure, file) => tellFailure(failure, file)), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a track that only got other tags is not loaded again
  useEffect(() => {
    if (currentTrack) analytics.logPlayerTrackLoad(currentTrack.title, currentTrack.artist);
  }, [currentTrack?.id, currentTrack?.url]);

  return (
    <>
      <GlobalStyles styles={NOTICES_ABOVE_THE_BAR} />
      <AnimatePresence>
        {isVisible && (
          <Paper
            key="player"
            ref={publishHeight}
            component={motion.section}
            initial={{ y: '100%' }}
            animate={{ y: 0 }}
            exit={{ y: '100%' }}
            transition={SLIDE}
            aria-label={text('player')}
            square
            onClick={leaveSpaceToThePlayer}
            sx={{
              position: 'fixed',
              insetInline: { xs: 0, lg: `${leftEdge}px 0` },
              bottom: 0,
              zIndex: ({ zIndex }) => zIndex.modal - 1,
              paddingInline: 2,
              borderTop: '1px solid',
              borderColor: 'divider',
              userSelect: 'none',
            }}
          >
            <PlayerMarkers>
              <PlayerControls TrackMenu={TrackMenu} />
              <CueRail />
            </PlayerMarkers>
            <ShortcutLegend />
          </Paper>
        )}
      </AnimatePresence>
    </>
  );
}

/** The pages end above the bar. */
function publishHeight(bar: HTMLElement | null) {
  if (!bar) return;
  const { style } = document.documentElement;
  const observer = new ResizeObserver(() => style.setProperty(HEIGHT, `${bar.offsetHeight}px`));
  observer.observe(bar);
  return () => {
    observer.disconnect();
    style.removeProperty(HEIGHT);
  };
}

/** Who clicked a button here and then presses Space wants to hear or stop the music, not to press the button again. */
function leaveSpaceToThePlayer({ detail }: MouseEvent): void {
  const focused = document.activeElement;
  if (detail > 0 && focused instanceof HTMLButtonElement) focused.blur();
}
