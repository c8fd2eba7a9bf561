/*
 * Asks before a move that would end the sort, and reports to analytics when the dialog is opened,
 * cancelled or confirmed. The outer component decides whether the dialog exists at all, the inner
 * one holds the tick of the checkbox until the user answers.
 */
import Box from '@mui/material/Box';
import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useText } from '../../../locales/use-text';
import { analytics } from '../../../services/analytics';
import { ConfirmDialog } from '../../dialogs/confirm-dialog';

interface ReorderWarningDialogProps {
  open: boolean;
  onClose: () => void;
  onProceed: (isLastReminder: boolean) => void;
}

/** Says that a sort ends when a row is moved. */
export function ReorderWarningDialog({ open, ...dialog }: ReorderWarningDialogProps) {
  // Mounted only while open, so the checkbox starts unticked each time. Were the state kept out
  // here, a tick from a cancelled dialog would still stand in the next one.
  return open ? <OpenDialog {...dialog} /> : null;
}

function OpenDialog({ onClose, onProceed }: Omit<ReorderWarningDialogProps, 'open'>) {
  const text = useText();
  const [isLastReminder, setLastReminder] = useState(false);
  // Passes no tick on: whoever cancels goes on being reminded.
  const cancel = () => {
    analytics.logReorderWarningCancelled();
    onClose();
  };
  const proceed = () => {
    analytics.logReorderWarningConfirmed();
    // The tick goes along with the consent, so the caller can make the move and end the reminders
    // in one step.
    onProceed(isLastReminder);
  };
  return (
    <ConfirmDialog
      open
      title={text('reorder.title')}
      content={
        <Box sx={{ maxWidth: 400 }}>
          <Typography gutterBottom>{text('reorder.explanation')}</Typography>
          <Typography gutterBottom>{text('reorder.question')}</Typography>
          <FormControlLabel
            label={text('reorder.last-reminder')}
            control={<Checkbox checked={isLastReminder} onChange={({ target }) => setLastReminder(target.checked)} />}
          />
        </Box>
      }
      confirmLabel={text('continue')}
      confirmColor="primary"
      onAnalyticsOpened={() => analytics.logReorderWarningOpened()}
      onClose={cancel}
      onConfirm={proceed}
    />
  );
}
