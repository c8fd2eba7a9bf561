import type { CompoundGenre, GenreStatistics, GenreVariationGroup, InvalidGenre } from '../../../common/tags';

/** Genres that are written as one word. */
const CLOSED_COMPOUNDS = new Set(
  `dancehall hardstyle hardrock softrock folkrock synthpop synthwave darkwave electronica drumstep dubstep footwork
  breakbeat downtempo uptempo`.split(/\s+/),
);
const PLACEHOLDERS = new Set(['other', 'unknown', 'misc', 'mmmm', 'n/a', 'none']);

/** What the spellings of one genre have in common. Empty for a genre without a letter or digit. */
function normalizeGenre(genre: string): string {
  return genre
    .normalize('NFC')
    .toLowerCase()
    .replaceAll('&', 'and')
    .replace(/[^\p{L}\p{M}\p{N}]/gu, '');
}

/** Groups the spellings of each genre, also of those that have only one. */
function findVariations(genres: string[]): GenreVariationGroup[] {
  const groups = new Map<string, Set<string>>();
  for (const genre of genres) {
    const key = normalizeGenre(genre);
    // Without a letter, nothing tells that two genres mean the same.
    if (key) groups.set(key, (groups.get(key) ?? new Set()).add(genre));
  }
  return [...groups].map(([normalized, spellings]) => {
    const variations = [...spellings];
    const suggestedCanonical = suggestCanonicalForm(variations);
    return { normalized, variations, count: variations.length, suggestedCanonical };
  });
}

function suggestCanonicalForm(variations: string[]): string {
  const isClosed = variations.some((genre) => CLOSED_COMPOUNDS.has(genre.toLowerCase().replace(/[\s-]/g, '')));
  const asOneWord = isClosed && variations.find((genre) => !/[ -]/.test(genre));
  const isDivided = variations.some((genre) => /\s-\s/.test(genre));
  const withSlash = isDivided && variations.find((genre) => genre.includes('/'));
  const inBothCases = variations.find((genre) => /[A-Z]/.test(genre) && /[a-z]/.test(genre));
  return asOneWord || withSlash || inBothCases || variations[0] || '';
}

function detectInvalidGenres(genres: string[]): InvalidGenre[] {
  return genres.flatMap((genre): InvalidGenre | [] => {
    if (/^\d{4}$/.test(genre)) return { genre, reason: 'year', confidence: 1 };
    if (isPlaceholder(genre)) return { genre, reason: 'placeholder', confidence: 1 };
    return isCompoundGenre(genre) ? { genre, reason: 'compound', confidence: 0.9 } : [];
  });
}

const isPlaceholder = (genre: string) => PLACEHOLDERS.has(genre.toLowerCase());

/** What stands in parentheses explains one genre, as in "Techno (Peak Time / Driving)". */
const OUTSIDE_PARENTHESES = '(?![^(]*\\))';
const SEPARATOR = new RegExp(`[|/,;]${OUTSIDE_PARENTHESES}`);
const SEPARATOR_OR_DASH = new RegExp(`[|/,;\\u2013\\u2014]${OUTSIDE_PARENTHESES}`);

const isCompoundGenre = (genre: string) => SEPARATOR.test(genre);

/** Cuts at long dashes as well, which alone make no compound genre. */
export function parseCompoundGenre(genre: string): string[] {
  const parts = genre.split(SEPARATOR_OR_DASH);
  return parts.length === 1 ? [genre] : [...new Set(parts.map((part) => part.trim()).filter(Boolean))];
}

/** Without "N/A", which is neither "N" nor "A". */
function findCompoundGenres(genres: string[]): CompoundGenre[] {
  return genres
    .filter((genre) => isCompoundGenre(genre) && !isPlaceholder(genre))
    .map((original) => ({ original, parsed: parseCompoundGenre(original) }));
}

/** All that the Genre Fixer shows of the library. */
export interface GenreAnalysis {
  genres: string[];
  statistics: GenreStatistics;
  /** Only those with several spellings. */
  variations: GenreVariationGroup[];
  invalid: InvalidGenre[];
  compounds: CompoundGenre[];
}

/** From how often each genre occurs. */
export function analyzeGenres(genreFrequency: Record<string, number>, tracksWithoutGenres: number): GenreAnalysis {
  const genres = Object.keys(genreFrequency).sort();
  const variations = findVariations(genres).filter(({ count }) => count > 1);
  const invalid = detectInvalidGenres(genres);
  const compounds = findCompoundGenres(genres);
  const statistics: GenreStatistics = {
    totalUniqueGenres: genres.length,
    totalGenreTags: Object.values(genreFrequency).reduce((sum, count) => sum + count, 0),
    variationGroups: variations.length,
    invalidGenres: invalid.length,
    compoundGenres: compounds.length,
    tracksWithoutGenres,
    genreFrequency,
  };
  return { genres, statistics, variations, invalid, compounds };
}
