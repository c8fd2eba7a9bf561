/*
 * Puts one conflict of a restore to the user: a deleted file whose original path is occupied. The
 * props are the `question` that `useRestore` builds, and each answer goes back through its
 * callbacks, which either move on to the next conflict or end the walk. The dialog keeps no state
 * of its own, so moving on simply means new props. The button that cancels is keyed by the deleted
 * file, so it is mounted anew and takes the focus again for each conflict.
 */
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { FormattedMessage } from 'react-intl';
import type { FileFacts } from '../../../common/library';
import { getDirectory } from '../../kit/values/file-path';
import { formatDateTime } from '../../kit/values/format-date';
import { formatByteSize } from '../../kit/values/format-track';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import type { RestoreQuestion } from './use-restore';

/** Asks what to do with a deleted file whose old place is taken. */
export function RestoreConflictDialog({ conflict, current, total, overwrite, skip, cancel }: RestoreQuestion) {
  const text = useText();
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each file
  useEffect(() => analytics.logConflictDialogOpened(), [conflict]);

  // `open` is constant, so the dialog goes away only when it is no longer rendered. Escape and a
  // click on the backdrop reach `cancel` through `onClose`. `current` counts from zero: 0 of 3 is
  // shown as 1 of 3.
  return (
    <Dialog open onClose={cancel} maxWidth="sm">
      <DialogTitle>{text('conflict.title')}</DialogTitle>
      <DialogContent>
        {total > 1 && (
          <Typography variant="caption" color="text.secondary">
            {text('conflict.place', { current: current + 1, total })}
          </Typography>
        )}
        <Typography sx={{ overflowWrap: 'anywhere' }}>
          <FormattedMessage
            id="conflict.explanation"
            values={{
              filename: <strong>{conflict.filename}</strong>,
              path: <strong>{getDirectory(conflict.originalPath)}</strong>,
            }}
          />
        </Typography>
        <Box
          component="dl"
          sx={{ display: 'grid', gridTemplateColumns: 'auto 1fr', columnGap: 3, rowGap: 0.5, '& dd': { margin: 0 } }}
        >
          <FileLine name={text('conflict.existing')} file={conflict.existingFile} />
          <FileLine name={text('conflict.deleted')} file={conflict.deletedFile} />
        </Box>
        <Typography>{text('conflict.question')}</Typography>
      </DialogContent>
      <DialogActions>
        <Button
          size="small"
          // A key pressed too soon must not cost the file that stands there now, nor the next one.
          key={conflict.deletedFileId}
          autoFocus
          color="secondary"
          onClick={() => {
            analytics.logConflictCancelled();
            // Ends the whole walk, not just this file. If the first of three was marked for
            // overwriting and the user cancels at the second, the marked one is not asked for
            // either.
            cancel();
          }}
        >
          {text('cancel')}
        </Button>
        {total > 1 && (
          <Button
            size="small"
            onClick={() => {
              analytics.logConflictDismissed();
              // Offered only with several conflicts, because skipping a single one would end the
              // walk just as cancelling does.
              skip();
            }}
          >
            {text('conflict.skip')}
          </Button>
        )}
        <Button
          size="small"
          variant="contained"
          color="warning"
          onClick={() => {
            analytics.logConflictConfirmed();
            // Only marks this file. The request goes out after the last conflict has been
            // answered.
            overwrite();
          }}
        >
          {text('conflict.overwrite')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}

/** By its size and its date the user knows which of the two is the one to keep. */
function FileLine({ name, file }: { name: string; file: FileFacts | undefined }) {
  const text = useText();
  // Without facts about a file its line is left out, and the question can still be answered.
  if (!file) return null;
  // A fragment keeps `dt` and `dd` direct children of the `dl`, whose two grid columns they fill.
  return (
    <>
      <Typography component="dt" color="text.secondary">
        {name}
      </Typography>
      <dd>
        {formatByteSize(file.sizeBytes, text)}, {formatDateTime(file.modifiedAt, 'medium')}
      </dd>
    </>
  );
}
