/*
 * Writes the fields that the settings exempt from review and reports what was written and what
 * remains. The tags of those fields are gathered into one object and sent to the main process in a
 * single request.
 */
import { errorOf } from '../../../common/failures';
import type { TrackTags } from '../../../common/library';
import type { TagSuggestion } from '../../../common/tags';
import { askMain } from '../../kit/ask-main';
import { type AppliedTags, isApplied } from '../applied-tags';
import { useAutoApplySettingsStore } from '../auto-apply-settings';
import { suggestionFor, tagsWith, withoutFields } from '../suggested-field';

interface AutoApplied {
  /** What is left for review. */
  suggestion?: TagSuggestion;
  applied?: AppliedTags;
}

/** Gives the track the fields that the user wants without review. What cannot be written stays for review. */
export async function autoApplySuggestion(suggestion: TagSuggestion): Promise<AutoApplied> {
  const { trackId } = suggestion;
  const tags: TrackTags = {};
  const { autoApplyFields } = useAutoApplySettingsStore.getState();
  // The filter also fills `tags` as it goes. With year and genre set to apply and only a year
  // suggested, `fields` becomes year alone.
  const fields = autoApplyFields.filter((field) => {
    const chosen = suggestionFor(suggestion, field);
    if (chosen) Object.assign(tags, tagsWith(field, chosen.suggested));
    return chosen !== undefined;
  });
  if (fields.length === 0) return { suggestion };

  try {
    const result = await askMain('metadata-search:apply-to-track', trackId, tags, { source: 'auto_apply' });
    if (!isApplied(result)) throw errorOf(result);
    return { suggestion: withoutFields(suggestion, fields), applied: { trackId, tags } };
  } catch (error) {
    // Failure does not reject the promise: the caller gets the whole suggestion back, without
    // `applied`.
    console.error(`[MetadataSuggestionsStore] Failed to auto-apply fields to track ${trackId}:`, error);
    return { suggestion };
  }
}
