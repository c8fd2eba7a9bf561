import type { MetadataSourceResult, TagSuggestion } from '../../../common/tags';
import { type AnySuggestion, type SuggestedField, type SuggestedValue, suggestionFor } from '../suggested-field';
import { type GenreCandidate, mergeGenreCandidates } from './genre-vocabulary';

/** Percent. */
const SURE = 80;
/** Stands beside the services: what they agree on. */
export const BEST_MATCH = 'Best Match';
/** Services put all kinds of things into the year of a song. */
const FIRST_LIKELY_YEAR = 1950;

/** A value that the user can choose, and the record that it belongs to. */
export interface Alternative {
  value: SuggestedValue;
  source: string;
  confidence: number;
  isBestMatch?: boolean;
  artistTitle?: string;
  /** The album with its record company. */
  albumLabel?: string;
}

/** All values that the search has found for a field, the best one first. */
export function buildFieldAlternatives(
  suggestion: TagSuggestion,
  field: SuggestedField,
  firstYear = FIRST_LIKELY_YEAR,
): Alternative[] {
  const suggested = suggestionFor(suggestion, field);
  if (!suggested) return [];
  const results = field === 'rating' ? [] : (suggestion.allResults ?? []);
  const found = results.toSorted((one, other) => other.confidence - one.confidence);
  const all = [...found.flatMap((result) => alternativeIn(result, field)), suggestedOne(suggestion, suggested)].filter(
    ({ value }) => field !== 'year' || (Number(value) >= firstYear && Number(value) <= new Date().getFullYear()),
  );
  const best = field === 'year' ? earliestSure(all) : all[0];
  const once = new Map<string, Alternative>();
  for (const alternative of best ? [{ ...best, isBestMatch: true }, ...all] : all) {
    const key = valueKey(alternative.value);
    if (key && !once.has(key)) once.set(key, alternative);
  }
  return [...once.values()];
}

/** Equal for values that differ in nothing but the case of letters and the order of names. */
export function valueKey(value: SuggestedValue): string {
  return (Array.isArray(value) ? value.toSorted().join('|') : String(value)).toLowerCase();
}

/** Every genre that some service names, those first that most of them agree on. */
export function collectGenreCandidates({ allResults = [], fields }: TagSuggestion): GenreCandidate[] {
  const named = allResults.flatMap(({ source, genres = [], styles = [] }) =>
    [...genres, ...styles].map((genre) => ({ genre, sources: [source] })),
  );
  const suggested = (fields.genre?.suggested ?? []).map((genre) => ({ genre, sources: [BEST_MATCH] }));
  const candidates = [...named, ...suggested].filter(({ genre }) => genre.trim());
  return mergeGenreCandidates(candidates).sort((one, other) => other.sources.length - one.sources.length);
}

function alternativeIn(result: MetadataSourceResult, field: SuggestedField): Alternative[] {
  const { source, confidence, genres, labels = [] } = result;
  const value = field === 'genre' ? genres : field === 'rating' ? undefined : result[field];
  return value ? [{ value, source, confidence, ...recordOf(result, labels[0]?.name) }] : [];
}

/** What the services agree on need not be what one of them says. */
function suggestedOne(
  { bestMatch }: TagSuggestion,
  { suggested: value, source, confidence }: AnySuggestion,
): Alternative {
  return { value, source, confidence, ...(bestMatch && recordOf(bestMatch, bestMatch.labels?.[0])) };
}

function recordOf({ artist, title, album }: Pick<MetadataSourceResult, 'artist' | 'title' | 'album'>, label?: string) {
  return {
    artistTitle: `${artist || '?'} - ${title || '?'}`,
    albumLabel: [album, label].filter(Boolean).join(' | ') || undefined,
  };
}

function earliestSure(years: Alternative[]): Alternative | undefined {
  const sure = years.filter(({ confidence }) => confidence >= SURE);
  return sure.toSorted((one, other) => Number(one.value) - Number(other.value))[0];
}
