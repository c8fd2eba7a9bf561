/*
 * Compares the tags of a track with what the cloud found and proposes the fields where the cloud
 * does better. Four helpers each look at their own fields and return an object that holds a key
 * only for a real proposal; buildSuggestion merges these and returns nothing if no key is left.
 * Names and years need enough confidence, while genres and ratings are proposed whatever the
 * confidence is.
 */
import type { BestMatch, MetadataSourceResult, SuggestedFields, TagSuggestion } from '../../../common/tags';
import type { SuggestionSearchInput } from './metadata-search';
import type { SearchedEntry } from './searched-entry';
import { titleSimilarity } from './title-similarity';

/** Percent. */
const SURE = 80;
const SAME_NAME = 0.95;
/**
 * Serves twice: as the likeness at which two genre names count as one, and as the share of genres
 * that must agree. Four of five is 0.8 and still good enough.
 */
const SAME_GENRE = 0.8;
const FIRST_YEAR = 1900;

interface Finding {
  bestMatch: BestMatch;
  results: MetadataSourceResult[];
  /** Where the best match is said to come from. */
  source: string;
}

/** What the cloud knows better about a track. Nothing when its tags are as good. */
export function buildSuggestion(
  input: SuggestionSearchInput,
  { found, bestMatch, results = [] }: SearchedEntry,
): TagSuggestion | undefined {
  if (!found || !bestMatch) return undefined;
  // The first result lends its name to the whole suggestion, and to fields that have no origin of
  // their own.
  const source = results[0]?.source ?? 'unknown';
  const finding = { bestMatch, results, source };
  const fields = {
    ...suggestNames(input, finding),
    ...suggestYear(input, finding),
    ...suggestGenre(input, finding),
    ...suggestRating(input, finding),
  };
  if (Object.keys(fields).length === 0) return undefined;
  const searchedAt = new Date().toISOString();
  return { trackId: input.trackId, fields, searchedAt, source, bestMatch, allResults: results };
}

function suggestNames({ artist, album = '' }: SuggestionSearchInput, { bestMatch, source }: Finding): SuggestedFields {
  const { confidence } = bestMatch;
  // Written as a negation so that a confidence that is NaN or undefined is refused too.
  if (!(confidence >= SURE)) return {};
  // An empty suggestion never replaces anything, and an empty tag takes any name without a
  // comparison.
  const isOther = (current: string, suggested: string) =>
    Boolean(suggested) && (!current || titleSimilarity(current, suggested) < SAME_NAME);
  // Spreading false adds no key. A key with an undefined value would count as a field in
  // buildSuggestion.
  return {
    ...(isOther(artist.join(', '), bestMatch.artist) && {
      artist: { current: artist, suggested: bestMatch.artist, confidence, source },
    }),
    ...(isOther(album, bestMatch.album) && {
      album: { current: album, suggested: bestMatch.album, confidence, source },
    }),
  };
}

/** The year in which a song came out is the earliest that a service is sure of: the others are those of compilations. */
function suggestYear({ year = 0 }: SuggestionSearchInput, { bestMatch, results, source }: Finding): SuggestedFields {
  const lastYear = new Date().getFullYear() + 1;
  // Here the confidence of each source counts, not that of the best match: 1999 at 90, 1997 at 85
  // and 1995 at 60 leave 1999 and 1997.
  const years = results.flatMap(({ year: found, confidence }) =>
    found && found >= FIRST_YEAR && found <= lastYear && confidence >= SURE ? found : [],
  );
  // Without years this is Infinity, which the length check below keeps from being suggested.
  const suggested = Math.min(...years);
  if (years.length === 0 || suggested === year) return {};
  const origin = results.find((result) => result.year === suggested);
  const confidence = origin?.confidence || bestMatch.confidence;
  return { year: { current: year, suggested, confidence, source: origin?.source ?? source } };
}

function suggestGenre({ genre = [] }: SuggestionSearchInput, { bestMatch, source }: Finding): SuggestedFields {
  const { genres: suggested = [], confidence } = bestMatch;
  if (suggested.length === 0) return {};
  const shared = genre.filter((name) => suggested.some((other) => titleSimilarity(name, other) >= SAME_GENRE));
  // Divided by the longer list, so extra genres on either side lower the overlap: House against
  // House and Trap gives 1 / 2, and the full list is suggested.
  const overlap = shared.length / Math.max(genre.length, suggested.length);
  return overlap < SAME_GENRE ? { genre: { current: genre, suggested, confidence, source } } : {};
}

/** More than the user gave, never less: a song can be dear to one DJ alone. */
function suggestRating({ rating = 0 }: SuggestionSearchInput, { bestMatch }: Finding): SuggestedFields {
  const { popularity, confidence } = bestMatch;
  // A popularity of 0 is an answer and earns one star; only a missing one is passed over.
  if (typeof popularity !== 'number') return {};
  const suggested = popularityToStars(popularity);
  return suggested > rating ? { rating: { current: rating, suggested, confidence, source: 'spotify' } } : {};
}

/**
 * Twenty points make a star, rounded up and kept within 1 and 5: 0 gives 1, 60 gives 3, 61 gives
 * 4.
 */
function popularityToStars(popularity: number): number {
  return Math.min(Math.max(Math.ceil(popularity / 20), 1), 5);
}
