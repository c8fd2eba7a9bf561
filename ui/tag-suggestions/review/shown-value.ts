import { ratingStars } from '../../kit/values/format-track';
import type { Text } from '../../locales/use-text';
import type { SuggestedField, SuggestedValue } from '../suggested-field';

/** How a value of this field is written for the user. */
export function shownValue(text: Text, field: SuggestedField, value: SuggestedValue): string {
  if (field === 'rating' && value) return ratingStars(Number(value));
  return (Array.isArray(value) ? value.join(', ') : value ? String(value) : '') || text('suggestion.empty');
}
