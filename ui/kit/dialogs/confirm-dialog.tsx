/*
 * Asks for a yes or no and hands the answer to the caller, who owns the open state. Titles,
 * contents and labels come from the last props seen while open, whereas callbacks and colour come
 * from the current ones. Opening, cancelling and confirming each pass through one reporting helper
 * before the caller hears of them.
 */
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import { type ReactNode, useEffect } from 'react';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useLastShown } from './use-last-shown';

interface ConfirmDialogProps {
  open: boolean;
  title: ReactNode;
  content: ReactNode;
  onClose: () => void;
  onConfirm: () => void;
  cancelLabel?: string;
  confirmLabel?: string;
  /** Red unless the action can do no harm. */
  confirmColor?: 'error' | 'primary';
  /** With one of these given, the dialog reports nothing of its own. */
  onAnalyticsOpened?: () => void;
  onAnalyticsCancelled?: () => void;
  onAnalyticsConfirmed?: () => void;
}

/** Asks before something is done that the user may not want. A key held too long never confirms what does harm. */
export function ConfirmDialog(props: ConfirmDialogProps) {
  const { open, onClose, onConfirm, confirmColor = 'error' } = props;
  // While the dialog fades out, the caller may already have cleared its texts, so the last open
  // ones stay. Before the first opening there are none, and the current props serve.
  const { title, content, cancelLabel, confirmLabel } = useLastShown(open ? props : undefined) ?? props;
  const isHarmless = confirmColor === 'primary';
  const text = useText();
  const { onAnalyticsOpened, onAnalyticsCancelled, onAnalyticsConfirmed } = props;
  // One handler is enough to silence all the usual reports: with only onAnalyticsConfirmed given,
  // opening and cancelling report nothing.
  const hasOwnReports = [onAnalyticsOpened, onAnalyticsCancelled, onAnalyticsConfirmed].some(Boolean);
  const report = (own: (() => void) | undefined, usual: () => void) => (hasOwnReports ? own?.() : usual());

  // biome-ignore lint/correctness/useExhaustiveDependencies: once each time it opens
  useEffect(() => {
    if (open) report(onAnalyticsOpened, () => analytics.logConfirmDeleteOpened());
  }, [open]);

  return (
    <Dialog open={open} onClose={onClose} maxWidth="sm">
      <DialogTitle>{title}</DialogTitle>
      <DialogContent>{content}</DialogContent>
      <DialogActions>
        <Button
          autoFocus={!isHarmless}
          size="small"
          color="secondary"
          onClick={() => {
            report(onAnalyticsCancelled, () => analytics.logConfirmDeleteCancelled());
            onClose();
          }}
        >
          {cancelLabel ?? text('cancel')}
        </Button>
        <Button
          autoFocus={isHarmless}
          size="small"
          variant="contained"
          color={confirmColor}
          onClick={() => {
            report(onAnalyticsConfirmed, () => analytics.logConfirmDeleteConfirmed());
            // Confirming doesn't call onClose; the dialog stays until the caller sets open to
            // false.
            onConfirm();
          }}
        >
          {confirmLabel ?? text('confirm')}
        </Button>
      </DialogActions>
    </Dialog>
  );
}
