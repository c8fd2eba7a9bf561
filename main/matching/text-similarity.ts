import { distance } from 'fastest-levenshtein';
import { partial_ratio, ratio, token_set_ratio, token_sort_ratio } from 'fuzzball';

/** What people write differently and mean alike, replaced in this order where it stands as a word of its own. */
const MUSIC_VARIATIONS = [
  ['feat.', 'featuring'],
  ['ft.', 'featuring'],
  ['ft', 'featuring'],
  ['rmx', 'remix'],
  ['&', 'and'],
  ['+', 'and'],
  ['vs.', 'versus'],
  ['vs', 'versus'],
  ['wanna', 'want to'],
  ['gonna', 'going to'],
  ['gotta', 'got to'],
  ['tryna', 'trying to'],
].map(([word = '', replacement]) => ({
  word,
  pattern: new RegExp(`(?:^|\\s)${word.replace(/[.+]/g, '\\$&')}(?:\\s|$)`, 'g'),
  replacement: ` ${replacement} `,
}));

export function normalizeForComparison(text: string): string {
  let normalized = text.toLowerCase().trim().replace(/['‘’]/g, '');
  for (const { word, pattern, replacement } of MUSIC_VARIATIONS) {
    if (normalized.includes(word)) normalized = normalized.replace(pattern, replacement);
  }
  return normalized.replace(/\s+/g, ' ').trim();
}

/** The title without what follows its first bracket or dash; whole when nothing would be left. */
export function sanitizeTitleForMatching(title: string): string {
  const end = title.search(/[[(]| -/);
  return (end < 0 ? title : title.slice(0, end)).trim() || title;
}

/** Whether two texts are close enough for a closer look. Cheap, so it comes before every other measure. */
export function shouldCompareStrings(one: string, other: string): boolean {
  return Math.abs(one.length - other.length) <= 30 && distance(one.toLowerCase(), other.toLowerCase()) <= 40;
}

type Measure = (one: string, other: string) => number;

/** From 0 to 100: the best of several measures over the normalised texts. */
function bestOf(...measures: Measure[]): Measure {
  return (one, other) => {
    const [first, second] = [normalizeForComparison(one), normalizeForComparison(other)];
    let best = 0;
    for (const measure of measures) {
      best = Math.max(best, measure(first, second));
      if (best === 100) break;
    }
    return best;
  };
}

export const calculateArtistSimilarity = bestOf(ratio, partial_ratio, token_set_ratio);
export const calculateTitleSimilarity = bestOf(ratio, partial_ratio, token_sort_ratio);
export const calculateTermSimilarity = bestOf(partial_ratio);
const calculateStrictFieldSimilarity = bestOf(ratio);

export interface TitledTrack {
  title: string;
  artist: string;
}

/** Whether titles and artists are alike as a whole, not only in a part. */
export function passesStrictFieldGate(one: TitledTrack, other: TitledTrack, minimum = 70): boolean {
  const titles = [sanitizeTitleForMatching(one.title), sanitizeTitleForMatching(other.title)] as const;
  return (
    calculateStrictFieldSimilarity(...titles) >= minimum &&
    calculateStrictFieldSimilarity(one.artist, other.artist) >= minimum
  );
}
