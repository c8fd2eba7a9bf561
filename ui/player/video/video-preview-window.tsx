/*
 * Shows the current track in a floating window when it is a video. The outer component picks the
 * track from the store; the inner one draws the frame, hands the video element to the media code
 * and leaves moving and resizing to the hook. No source or playback is controlled here. Closing
 * only changes a flag in the store, and the element stays mounted.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import IconButton from '@mui/material/IconButton';
import Paper from '@mui/material/Paper';
import Typography from '@mui/material/Typography';
import { useCallback } from 'react';
import { useText } from '../../locales/use-text';
import { unload } from '../media/follow-entries';
import { setVideoElement } from '../media/video-element';
import { useMediaPlayerStore } from '../media-player-store';
import { useFloatingWindow } from './use-floating-window';

/**
 * Holds until a resize, or a remembered width, writes an inline one.
 */
const DEFAULT_WIDTH_PX = 384;

/** Shows the picture of a video above every screen. Hidden, it still plays. */
export function VideoPreviewWindow() {
  const track = useMediaPlayerStore(({ currentTrack }) => currentTrack);
  // A track of another kind unmounts the window, which unloads the video. From one video to the
  // next the same element stays, since no key tells them apart.
  return track?.mediaKind === 'video' ? <FloatingVideo {...track} /> : null;
}

function FloatingVideo({ title, artist }: { title: string; artist: string }) {
  const text = useText();
  const { videoWindowOpen, setVideoWindowOpen } = useMediaPlayerStore();
  const { frame, startMove, startResize } = useFloatingWindow(videoWindowOpen);

  // The empty dependency list matters: the component reads the whole store and is redrawn at its
  // changes. A new function each time would make React run the cleanup and attach the ref again,
  // unloading the video while it plays. React calls the returned cleanup when the element goes
  // away.
  const registerVideo = useCallback((video: HTMLVideoElement | null) => {
    setVideoElement(video);
    return () => {
      setVideoElement(null);
      if (video) unload(video);
    };
  }, []);

  // Place and width stand in `sx`, which becomes a class, so the inline styles written by the hook
  // win over them and survive a redraw. Hiding by visibility keeps the element laid out and
  // measurable. The header starts a move on a press, so the close button stops its own press from
  // getting there. Touch actions are off on header and corners, or the browser could take the
  // gesture for scrolling and cancel the drag.
  return (
    <Paper
      ref={frame}
      role="dialog"
      aria-label={text('video.window')}
      elevation={8}
      sx={{
        position: 'fixed',
        right: 24,
        bottom: 'max(120px, calc(var(--media-player-height, 0px) + 16px))',
        width: DEFAULT_WIDTH_PX,
        maxWidth: 'calc(100vw - 16px)',
        // One above the theme's modal layer, so that an open dialog does not cover the picture.
        zIndex: ({ zIndex }) => zIndex.modal + 1,
        visibility: videoWindowOpen ? 'visible' : 'hidden',
        overflow: 'hidden',
        userSelect: 'none',
        '& .corner': {
          position: 'absolute',
          width: 20,
          height: 20,
          margin: 0,
          border: 0,
          cursor: 'nwse-resize',
          touchAction: 'none',
        },
        '& .corner::after': {
          content: '""',
          position: 'absolute',
          width: 8,
          height: 8,
          border: '2px solid rgba(255, 255, 255, 0.7)',
        },
        '& .top-left': { top: 0, left: 0, '&::after': { top: 3, left: 3, borderWidth: '2px 0 0 2px' } },
        '& .bottom-right': { bottom: 0, right: 0, '&::after': { bottom: 3, right: 3, borderWidth: '0 2px 2px 0' } },
      }}
    >
      <Typography
        component="header"
        variant="caption"
        onPointerDown={startMove}
        sx={{
          display: 'flex',
          alignItems: 'center',
          paddingLeft: 2.5,
          cursor: 'grab',
          backgroundColor: '#262626',
          color: '#fff',
          touchAction: 'none',
          '& span': { flexGrow: 1, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
        }}
      >
        <span>{artist ? `${artist} — ${title}` : title || text('video.title')}</span>
        <IconButton
          size="small"
          color="inherit"
          aria-label={text('video.hide')}
          onPointerDown={(event) => event.stopPropagation()}
          onClick={() => setVideoWindowOpen(false)}
        >
          <CloseRounded fontSize="small" />
        </IconButton>
      </Typography>
      {/* biome-ignore lint/a11y/useMediaCaption: the user's own videos come without captions. */}
      <video
        ref={registerVideo}
        playsInline
        aria-label={text('video.of', { title: title || text('video.track') })}
        style={{ display: 'block', width: '100%', background: '#000' }}
      />
      {(['top-left', 'bottom-right'] as const).map((corner) => (
        <hr
          key={corner}
          className={`corner ${corner}`}
          aria-label={text(`video.resize-${corner}`)}
          onPointerDown={(event) => startResize(event, corner)}
        />
      ))}
    </Paper>
  );
}
