import Dialog from '@mui/material/Dialog';
import { useEffect } from 'react';
import { useLastShown } from '../../kit/dialogs/use-last-shown';
import { analytics } from '../../services/analytics';
import type { SuggestedField } from '../suggested-field';
import { useBulkApplyProgressStore } from './bulk-apply-progress-store';
import type { SuggestedTrack } from './bulk-review';
import { BulkReviewPanel } from './bulk-review-panel';

/** The suggestions for one field that the user has asked to review together. */
export interface ReviewedField {
  field: SuggestedField;
  tracks: SuggestedTrack[];
}

interface TagSuggestionBulkDialogProps {
  reviewed: ReviewedField | undefined;
  onClose: () => void;
}

/** Reviews and applies the suggestions of many tracks at once. It stays open while they are being applied. */
export function TagSuggestionBulkDialog({ reviewed, onClose }: TagSuggestionBulkDialogProps) {
  const shown = useLastShown(reviewed);
  const isOpen = reviewed !== undefined;
  useEffect(() => {
    if (isOpen) analytics.logBulkApplyOpened();
  }, [isOpen]);

  const close = (isDone: boolean) => {
    if (useBulkApplyProgressStore.getState().isRunning) return;
    if (isDone) analytics.logBulkApplyClosed();
    else analytics.logBulkApplyCancelled();
    onClose();
  };
  return (
    <Dialog
      open={isOpen}
      onClose={() => close(false)}
      maxWidth="xl"
      fullWidth
      // Its table fills whatever is left of it.
      slotProps={{ paper: { sx: { height: '100%' } } }}
    >
      {shown && <BulkReviewPanel key={shown.field} {...shown} onClose={close} />}
    </Dialog>
  );
}
