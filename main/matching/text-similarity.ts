import { distance } from 'fastest-levenshtein';
import { full_process } from 'fuzzball';
import { type Measure, part, shared, sorted, whole } from '../../common/text-measures';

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

/** The title without what follows its first bracket, dash or "feat."; whole when nothing would be left. */
export function sanitizeTitleForMatching(title: string): string {
  const end = title.search(/[[(]| [-–—]| (?:feat\.?|ft\.?|featuring) /i);
  return (end < 0 ? title : title.slice(0, end)).trim() || title;
}

/** Whether two texts are close enough for a closer look. Cheap, so it comes before every other measure. */
export function shouldCompareStrings(one: string, other: string): boolean {
  if (Math.abs(one.length - other.length) > 30) return false;
  // Short texts cannot differ by more.
  return Math.max(one.length, other.length) <= 40 || distance(one.toLowerCase(), other.toLowerCase()) <= 40;
}

/** The words that the measures compare, without anything between them. */
export function toWords(text: string): string {
  return full_process(normalizeForComparison(text), { force_ascii: false, collapseWhitespace: true });
}

/** The best of several measures. Nothing is like a text without words. */
function bestOf(...measures: Measure[]): Measure {
  return (words, others) => {
    if (!words || !others) return 0;
    let best = 0;
    for (const measure of measures) {
      best = Math.max(best, measure(words, others));
      if (best === 100) break;
    }
    return best;
  };
}

export const compareArtists = bestOf(part, whole, shared);
export const compareTitles = bestOf(part, whole, sorted);

const ofTexts =
  (measure: Measure): Measure =>
  (one, other) =>
    measure(toWords(one), toWords(other));
export const calculateArtistSimilarity = ofTexts(compareArtists);
export const calculateTitleSimilarity = ofTexts(compareTitles);
export const calculateTermSimilarity = ofTexts(bestOf(part));
/** As a whole, not only in a part. */
export const calculateStrictFieldSimilarity = ofTexts(bestOf(whole));

interface TitledTrack {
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
