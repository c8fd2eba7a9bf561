import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import FormControlLabel from '@mui/material/FormControlLabel';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useText } from '../../../locales/use-text';
import { analytics } from '../../../services/analytics';

interface ReorderWarningDialogProps {
  open: boolean;
  onClose: () => void;
  onProceed: (isLastReminder: boolean) => void;
}

/** Says that a sort ends when a row is moved. */
export function ReorderWarningDialog({ open, ...dialog }: ReorderWarningDialogProps) {
  return open ? <OpenDialog {...dialog} /> : null;
}

function OpenDialog({ onClose, onProceed }: Omit<ReorderWarningDialogProps, 'open'>) {
  const text = useText();
  const [isLastReminder, setLastReminder] = useState(false);
  useEffect(() => analytics.logReorderWarningOpened(), []);
  const cancel = () => {
    analytics.logReorderWarningCancelled();
    onClose();
  };
  const proceed = () => {
    analytics.logReorderWarningConfirmed();
    onProceed(isLastReminder);
  };
  return (
    <Dialog open maxWidth="xs" onClose={cancel}>
      <DialogTitle>{text('reorder.title')}</DialogTitle>
      <DialogContent>
        <Typography gutterBottom>{text('reorder.explanation')}</Typography>
        <Typography gutterBottom>{text('reorder.question')}</Typography>
        <FormControlLabel
          label={text('reorder.last-reminder')}
          control={<Checkbox checked={isLastReminder} onChange={({ target }) => setLastReminder(target.checked)} />}
        />
      </DialogContent>
      <DialogActions>
        <Button size="small" color="secondary" onClick={cancel}>
          {text('cancel')}
        </Button>
        <Button autoFocus size="small" variant="contained" onClick={proceed}>
          {text('reorder.continue')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}
