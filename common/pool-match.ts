import type { PoolSearchVariant } from './dj-pool-recipes';
import type { WantedTrack } from './dj-pools';
import { isWantedVersion } from './song-version';
import { type Measure, part, shared, sorted, whole } from './text-measures';
import { normalizeAlnum, toPlainLetters, wordsOf } from './title-words';

/** Whether a row of a record pool is the wanted track. A rising number makes every wish be searched for anew. */
export const MATCH_LOGIC_VERSION = 3;

export type MatchConfidence = 'high' | 'medium' | 'low';

interface MatchScore {
  isMatch: boolean;
  /** 0 for no match, then from the surest, 1, to 3. */
  tier: 0 | 1 | 2 | 3;
  /** Each from 0 to 100. */
  titleScore: number;
  simplifiedScore: number;
  artistScore: number;
  confidence: MatchConfidence;
}

const SAME_SONG = 85;
const SAME_TITLE = 85;
const SAME_ARTIST = 80;
const CONFIDENCES = { 0: 'low', 1: 'high', 2: 'medium', 3: 'low' } as const;

/** Words that tell versions of a song apart, not songs. */
const VERSION_WORDS = new Set(
  `remix mix edit version ver extended intro outro clean dirty acapella acappella instrumental inst radio original short
  vip bootleg dub rework flip remaster remastered live`.split(/\s+/),
);
const BRACKETS = /[([{][^)\]}]*[)\]}]/g;

/** The words that name the song, whatever its version. */
export function simplifyTitle(title: string, allLetters = false): string {
  const core = normalizeAlnum((title ?? '').replace(BRACKETS, ' '), allLetters);
  return wordsOf(core)
    .filter((word) => !VERSION_WORDS.has(word))
    .join(' ');
}

/** Whether the usual form drops what a text is made of: letters that are not ours. */
export function needsAllLetters(text: string, usualForm: string): boolean {
  return !/[a-z]/.test(usualForm) && /(?![a-z])\p{L}/u.test(toPlainLetters(text));
}

function compare(one = '', other = '', toWords: typeof normalizeAlnum, measures: Measure[]): number {
  const allLetters = [one, other].some((text) => needsAllLetters(text, toWords(text)));
  const [words, others] = [toWords(one, allLetters), toWords(other, allLetters)];
  return words && others ? Math.max(...measures.map((measure) => measure(words, others))) : 0;
}

/** The artist alone never makes a match, and a wrong one never prevents it. */
export function scoreMatch(query: WantedTrack, candidate: WantedTrack): MatchScore {
  const simplifiedScore = compare(query.title, candidate.title, simplifyTitle, [whole, sorted]);
  const titleScore = compare(query.title, candidate.title, normalizeAlnum, [whole, part, sorted]);
  const artistScore = compare(query.artist, candidate.artist, normalizeAlnum, [whole, part, shared]);
  const tier = simplifiedScore < SAME_SONG ? 0 : titleScore < SAME_TITLE ? 3 : artistScore < SAME_ARTIST ? 2 : 1;
  return { isMatch: tier > 0, tier, titleScore, simplifiedScore, artistScore, confidence: CONFIDENCES[tier] };
}

/** The lower, the surer. The last figure only parts equals: "Part 2" and "Part 20" have the same title score. */
const rankOf = ({ tier, titleScore, artistScore, simplifiedScore }: MatchScore) =>
  tier * 1_000_000 - titleScore * 1000 - artistScore - simplifiedScore / 1000;

const GUESTS = /\bfeaturing\b.*/;
const YEAR = /^(?:19|20)\d\d$/;

function numbersIn(title: string): string {
  const words = wordsOf(simplifyTitle(title).replace(GUESTS, ''));
  return words.filter((word) => /^\d+$/.test(word) && !YEAR.test(word)).join(' ');
}

/** "Part 2" and "Part 20" are two songs, however much they look alike. */
const haveSameNumbers = (one: string, other: string) => numbersIn(one) === numbersIn(other);

/** The wanted version comes first among songs that are alike. */
function rankMatches(variants: PoolSearchVariant[], query: WantedTrack) {
  return variants
    .map((variant) => ({
      variant,
      score: scoreMatch(query, variant),
      isWanted:
        haveSameNumbers(query.title, variant.title) &&
        isWantedVersion(query.title, `${variant.title} ${variant.variantLabel}`),
    }))
    .filter(({ score }) => score.isMatch)
    .sort(
      (one, other) =>
        one.score.tier - other.score.tier ||
        Number(other.isWanted) - Number(one.isWanted) ||
        rankOf(one.score) - rankOf(other.score),
    );
}

/** The variants that are the wanted track, surest first. */
export function rankMatchingVariants(variants: PoolSearchVariant[], query: WantedTrack): PoolSearchVariant[] {
  return rankMatches(variants, query).map(({ variant }) => variant);
}

/** How sure the best match is; null when there is none. Another version or part of the wanted song is never a sure one. */
export function bestMatchConfidence(query: WantedTrack, variants: PoolSearchVariant[]): MatchConfidence | null {
  const [best] = rankMatches(variants, query);
  if (!best) return null;
  const { confidence } = best.score;
  return confidence === 'high' && !best.isWanted ? 'medium' : confidence;
}

const BY_CONFIDENCE: (MatchConfidence | null | undefined)[] = ['high', 'medium'];

/** The first of the surest answers that hold anything, out of those of several pools. */
export function pickBestPoolResult<
  Result extends { variants: PoolSearchVariant[]; matchConfidence?: MatchConfidence | null },
>(results: Result[]): Result | undefined {
  const filled = results.filter(({ variants }) => variants.length > 0);
  for (const confidence of BY_CONFIDENCE) {
    const best = filled.find(({ matchConfidence }) => matchConfidence === confidence);
    if (best) return best;
  }
  return filled[0];
}
