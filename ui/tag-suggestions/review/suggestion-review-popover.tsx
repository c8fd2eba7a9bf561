/*
 * Opens at the clicked dot and offers either the genre chips or the list of single values. It owns
 * what follows the choice: accepting closes the popover and then writes the tag through
 * `acceptSuggestion`, rejecting closes it and tells the store. The parent controls whether it is
 * open by setting or clearing `reviewed`.
 */
import Popover from '@mui/material/Popover';
import type { SerializedTrack } from '../../../common/library';
import type { TagSuggestion } from '../../../common/tags';
import { useLastShown } from '../../kit/dialogs/use-last-shown';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import type { SuggestedField, SuggestedValue } from '../suggested-field';
import { useMetadataSuggestionsStore } from '../suggestions-store';
import { GenreChoice } from './genre-choice';
import { acceptSuggestion } from './review-suggestion';
import { ValueChoice } from './value-choice';

/** The suggestion whose dot was clicked. */
export interface ReviewedSuggestion {
  track: SerializedTrack;
  field: SuggestedField;
  suggestion: TagSuggestion;
  anchorEl: HTMLElement;
}

interface SuggestionReviewPopoverProps {
  reviewed: ReviewedSuggestion | undefined;
  onClose: () => void;
  /**
   * Called after the tag was written, not when the user clicks.
   */
  onAccepted: () => void;
}

/** Lets the user choose among the values that a search has found for one tag. The tag is written after it has closed. */
export function SuggestionReviewPopover({ reviewed, onClose, onAccepted }: SuggestionReviewPopoverProps) {
  const text = useText();
  // The content is drawn from `shown`, while `open` follows `reviewed`, so the two may differ
  // during closing.
  const shown = useLastShown(reviewed);
  if (!shown) return null;
  const { track, field, suggestion, anchorEl } = shown;

  // The popover is already gone when the write fails, hence the notice. The handlers are passed
  // together to `then`, so an error thrown by `onAccepted` is not reported as a failed write.
  const accept = (value: SuggestedValue) => {
    onClose();
    acceptSuggestion(track.id, field, value).then(onAccepted, (error) => {
      console.error('Failed to apply suggestion:', error);
      // For a track marked as missing, the absent file is named in place of the error that came
      // back.
      const message = track.isMissing ? text('file-missing') : explainFailure(error, text);
      showNotice(text('suggestion.failed', { message }), 'error');
    });
  };
  const reject = () => {
    onClose();
    useMetadataSuggestionsStore.getState().rejectSuggestion(track.id, field);
  };
  // Shared by both choices; `field` goes to the value list alone, as the genre chips need none.
  const choice = { track, suggestion, onAccept: accept, onReject: reject, onClose };

  return (
    <Popover
      open={reviewed !== undefined}
      anchorEl={anchorEl}
      onClose={onClose}
      anchorOrigin={{ vertical: 'bottom', horizontal: 'left' }}
      slotProps={{ paper: { sx: { width: 420, maxHeight: 480, display: 'flex', flexDirection: 'column' } } }}
    >
      {field === 'genre' ? <GenreChoice key={track.id} {...choice} /> : <ValueChoice {...choice} field={field} />}
    </Popover>
  );
}
