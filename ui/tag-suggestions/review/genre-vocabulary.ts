import { CANONICAL_GENRES, GENRE_ALIASES } from './genre-names';

/** A genre with the services that name it. */
export interface GenreCandidate {
  genre: string;
  sources: string[];
}

/** By their names in small letters. The aliases come last: "Rhythm and Blues" is one of them. */
const KNOWN_NAMES = new Map([
  ...CANONICAL_GENRES.map((genre) => [genre.toLowerCase(), genre] as const),
  ...Object.entries(GENRE_ALIASES).flatMap(([genre, aliases]) => aliases.map((alias) => [alias, genre] as const)),
]);

const MINOR_WORDS = new Set(['and', 'or', 'the', 'a', 'an', 'of', 'in', 'on', 'at', 'to', 'for']);
const CAPITAL_WORDS = new Set(['dj', 'uk', 'us', 'mc']);

/** The one way in which a genre is written here, whatever a service calls it. */
export function normalizeGenreName(name: string): string {
  const trimmed = name.trim();
  return KNOWN_NAMES.get(trimmed.toLowerCase()) ?? toGenreTitleCase(trimmed);
}

function toGenreTitleCase(name: string): string {
  return name.toLowerCase().replace(/[^\s/-]+/g, (word, place) => {
    if (place > 0 && MINOR_WORDS.has(word)) return word;
    return CAPITAL_WORDS.has(word) ? word.toUpperCase() : word.charAt(0).toUpperCase() + word.slice(1);
  });
}

/** Two names of one genre have one key when they differ only in how their words are joined. */
function genreMergeKey(name: string): string {
  return name.toLowerCase().replace(/[-_\s/\\&]+/g, '');
}

/** Each genre once, in the order in which they were first named. */
export function mergeGenreCandidates(candidates: readonly GenreCandidate[]): GenreCandidate[] {
  const merged = new Map<string, GenreCandidate>();
  for (const { genre, sources } of candidates) {
    const name = normalizeGenreName(genre);
    const known = merged.get(genreMergeKey(name));
    merged.set(genreMergeKey(name), {
      genre: known?.genre ?? name,
      sources: [...new Set([...(known?.sources ?? []), ...sources])],
    });
  }
  return [...merged.values()];
}
