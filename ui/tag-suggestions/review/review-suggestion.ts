import { errorOf } from '../../../common/failures';
import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { useMetadataQueueStore } from '../../tags/metadata-queue-store';
import { isApplied, tellTagsApplied } from '../applied-tags';
import { type SuggestedField, type SuggestedValue, tagsWith } from '../suggested-field';
import { useMetadataSuggestionsStore } from '../suggestions-store';

/** Gives a track the chosen value. When that fails, the suggestion stays open. */
export async function acceptSuggestion(trackId: number, field: SuggestedField, value: SuggestedValue): Promise<void> {
  const tags = tagsWith(field, value);
  useMetadataQueueStore.getState().setManualWriteActive();
  const result = await askMain('metadata-search:apply-to-track', trackId, tags);
  if (!isApplied(result)) throw errorOf(result);
  useMetadataSuggestionsStore.getState().acceptSuggestions([trackId], field);
  tellTagsApplied([{ trackId, tags }]);
}

/** What the track has now: its tags may have changed since the search. */
export function currentValue({ tags }: Pick<SerializedTrack, 'tags'>, field: SuggestedField): SuggestedValue {
  return tags?.[field] ?? '';
}
