import type { TrackMatchQuery } from '../../common/library';
import { toSearchText } from '../../common/search-text';
import { calculateBPMSimilarity } from './bpm-similarity';
import {
  calculateArtistSimilarity,
  calculateTermSimilarity,
  calculateTitleSimilarity,
  sanitizeTitleForMatching,
  shouldCompareStrings,
} from './text-similarity';

/** The least score of a hit, and of one that was found with artist and title swapped. */
export const PRIMARY_MIN_SCORE = 350;
export const SWAP_RETRY_MIN_SCORE = 500;

export interface Candidate {
  title: string;
  artist: string;
  bpm?: number;
}

/** The text index makes no difference between "Été" and "ete", so the score must not either. */
const fold = (text: string | undefined) => text && toSearchText(text);

type Steps = readonly (readonly [similarity: number, points: number])[];

const TITLE_POINTS: Steps = [
  [90, 500],
  [75, 350],
  [60, 200],
  [45, 100],
];
const ARTIST_POINTS: Steps = [
  [85, 400],
  [70, 280],
  [55, 150],
  [40, 80],
];
const TERM_POINTS: Steps = [
  [80, 500],
  [60, 300],
];

/** How well a track answers a search, starting from the weight that the text index gave it. */
export function scoreCandidate(weight: number, asked: TrackMatchQuery, found: Candidate): number {
  const query = { bpm: asked.bpm, title: fold(asked.title), artist: fold(asked.artist), term: fold(asked.term) };
  const { title, artist, bpm } = {
    bpm: found.bpm,
    title: toSearchText(found.title),
    artist: toSearchText(found.artist),
  };
  const titles = query.title && title ? ([query.title, title] as const) : undefined;
  const artists = query.artist && artist ? ([query.artist, artist] as const) : undefined;
  if (titles && !shouldCompareStrings(sanitizeTitleForMatching(titles[0]), sanitizeTitleForMatching(titles[1])))
    return weight * 0.1;
  if (artists && !shouldCompareStrings(...artists)) return weight * 0.3;

  const titleSimilarity = titles ? calculateTitleSimilarity(...titles) : 0;
  const artistSimilarity = artists ? calculateArtistSimilarity(...artists) : 0;
  let score = weight + pointsFor(titleSimilarity, TITLE_POINTS) + pointsFor(artistSimilarity, ARTIST_POINTS);
  if (query.bpm && bpm) score += 50 * calculateBPMSimilarity(query.bpm, bpm).score;
  const text = `${artist} ${title}`.trim();
  if (query.term && text) score += pointsFor(calculateTermSimilarity(query.term, text), TERM_POINTS);

  if (query.title) score *= titleSimilarity < 40 ? 0.15 : titleSimilarity < 55 ? 0.3 : 1;
  if (query.artist) score *= artistSimilarity < 35 ? 0.2 : artistSimilarity < 50 ? 0.5 : 1;
  if (query.title && query.artist && titleSimilarity < 65 && artistSimilarity < 60) score *= 0.5;
  return score;
}

function pointsFor(similarity: number, steps: Steps): number {
  const points = steps.find(([minimum]) => similarity >= minimum)?.[1] ?? 0;
  return (similarity / 100) * points;
}
