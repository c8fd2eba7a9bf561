/*
 * Confirms and carries out the deletion of one stored set. A single mutation drives the dialog:
 * while it is pending, the dialog cannot be dismissed, Cancel is disabled and the delete button
 * shows that it is loading. A failure is shown inside the dialog, where the user can try again or
 * cancel. The dialog is open for as long as it is mounted, so the caller shows and hides it by
 * mounting and unmounting.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Typography from '@mui/material/Typography';
import { useMutation } from '@tanstack/react-query';
import { FormattedMessage } from 'react-intl';
import { explainFailure } from '../locales/explain-failure';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { deleteStoredSet } from './stored-sets';

interface DeleteSetDialogProps {
  id: string;
  name: string;
  title: MessageKey;
  /**
   * Not called by a deletion that succeeds; that is left to `onDeleted`.
   */
  onClose: () => void;
  onDeleted: () => void;
}

/** Asks before a set goes. It stays open until the service has answered. */
export function DeleteSetDialog({ id, name, title, onClose, onDeleted }: DeleteSetDialogProps) {
  const text = useText();
  // `error` goes back to null when `mutate` is called again, so an old failure is not shown during
  // a new attempt.
  const { mutate, isPending, error } = useMutation({ mutationFn: () => deleteStoredSet(id), onSuccess: onDeleted });
  return (
    <Dialog open onClose={isPending ? undefined : onClose} maxWidth="sm">
      <DialogTitle>{text(title)}</DialogTitle>
      <DialogContent>
        <Typography sx={{ overflowWrap: 'anywhere' }}>
          <FormattedMessage id="ai.delete.explanation" values={{ name, b: (chunks) => <strong>{chunks}</strong> }} />
        </Typography>
        {error && (
          <Alert severity="error" sx={{ marginTop: 2 }}>
            {explainFailure(error, text) || text('ai.delete.failed')}
          </Alert>
        )}
      </DialogContent>
      <DialogActions>
        <Button autoFocus size="small" color="secondary" disabled={isPending} onClick={onClose}>
          {text('cancel')}
        </Button>
        <Button
          size="small"
          variant="contained"
          color="error"
          loading={isPending}
          loadingPosition="start"
          startIcon={<DeleteOutlined />}
          onClick={() => mutate()}
        >
          {text(isPending ? 'ai.deleting' : 'delete')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}
