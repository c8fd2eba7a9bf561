/*
 * Brings edited values into the form that the library keeps, and lays them over a track's tags.
 * Null stands for removal between the two steps: cleaning yields it for empty values, and merging
 * then drops the field.
 */
import type { TrackTags } from '../../../common/library';
import type { TagValues } from '../../../common/tags';

const LISTS: readonly (keyof TrackTags)[] = ['artist', 'genre', 'composer', 'remixer'];

export const isListField = (field: keyof TrackTags) => LISTS.includes(field);

/** The values as the library keeps them: names in lists, and null for what is empty. */
export function cleanValues(values: TagValues): TagValues {
  // An undefined value leaves its field alone, whereas null clears it.
  const named = Object.entries(values).filter(([, value]) => value !== undefined);
  return Object.fromEntries(named.map(([field, value]) => [field, cleanValue(field as keyof TrackTags, value)]));
}

function cleanValue(field: keyof TrackTags, value: unknown): unknown {
  const isRated = field !== 'rating' || Number(value) > 0;
  if (!isListField(field)) return value !== '' && isRated ? value : null;
  // A single name becomes a list, so "House" gives ["House"]. Blank names go, but the others are
  // not trimmed.
  const names = [value ?? []].flat().filter((name) => typeof name === 'string' && name.trim());
  return names.length > 0 ? names : null;
}

export function withValues(tags: TrackTags, values: TagValues): TrackTags {
  const all = Object.entries({ ...tags, ...values });
  return Object.fromEntries(all.filter(([, value]) => value !== null));
}
