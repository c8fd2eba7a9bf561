import type { TrackTags } from '../../common/library';
import type { FieldSuggestion, SuggestedFields, TagSuggestion } from '../../common/tags';

/** The tags that an online search suggests values for, in the order in which they are shown. */
export const SUGGESTED_FIELDS = ['artist', 'album', 'year', 'genre', 'rating'] as const;
export type SuggestedField = (typeof SUGGESTED_FIELDS)[number];

/** A value as a track can have it, or as a search suggests it: a single artist is one text there. */
export type SuggestedValue = string | number | string[];

/** The same for every field. */
export type AnySuggestion = FieldSuggestion<SuggestedValue>;

export function suggestionFor({ fields }: TagSuggestion, field: SuggestedField): AnySuggestion | undefined {
  return fields[field];
}

/** The tags that a track gets with this value. */
export function tagsWith(field: SuggestedField, value: SuggestedValue): TrackTags {
  return { [field]: field === 'artist' ? [value].flat() : value };
}

/** What is left of a suggestion when some of its fields are dealt with. */
export function withoutFields(
  suggestion: TagSuggestion,
  dealtWith: readonly SuggestedField[],
): TagSuggestion | undefined {
  const left = Object.entries(suggestion.fields).filter(([field]) => !dealtWith.includes(field as SuggestedField));
  const fields: SuggestedFields = Object.fromEntries(left);
  return left.length > 0 ? { ...suggestion, fields } : undefined;
}
