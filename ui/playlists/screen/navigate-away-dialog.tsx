/*
 * Holds back a change of page while the playlist counts as modified, and mounts the question about
 * closing the window beside it. The blocker's state drives the dialog: a blocked move opens it,
 * confirming lets that move go on, and closing drops it. The two questions hang on separate flags,
 * so one can be active without the other.
 */
import Typography from '@mui/material/Typography';
import { useBlocker } from 'react-router';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { CloseQuestion } from './close-question';

interface NavigateAwayDialogProps {
  isModified: boolean;
  /** False when all of it is kept or exported. */
  isLostAtClose?: boolean;
}

/** Asks before the user leaves a playlist that they have changed, for another page or altogether. */
export function NavigateAwayDialog({ isModified, isLostAtClose = isModified }: NavigateAwayDialogProps) {
  const text = useText();
  // Only the path is compared: going from `/playlists/a?x=1` to `/playlists/a?x=2` passes without
  // a question.
  const blocker = useBlocker(
    ({ currentLocation, nextLocation }) => isModified && currentLocation.pathname !== nextLocation.pathname,
  );
  return (
    <>
      {isLostAtClose && globalThis.RendererBridge && <CloseQuestion />}
      <ConfirmDialog
        open={blocker.state === 'blocked'}
        title={text('playlist.leave.title')}
        content={
          <>
            <Typography>{text('playlist.leave.loss')}</Typography>
            <Typography>{text('playlist.leave.question')}</Typography>
          </>
        }
        cancelLabel={text('playlist.leave.stay')}
        confirmLabel={text('playlist.leave.leave')}
        confirmColor="primary"
        onAnalyticsConfirmed={() => analytics.logModifiedPlaylistConfirmed()}
        onClose={() => {
          analytics.logModifiedPlaylistCancelled();
          // `reset` is there only while a move is blocked, hence the optional call.
          blocker.reset?.();
        }}
        onConfirm={() => blocker.proceed?.()}
      />
    </>
  );
}
