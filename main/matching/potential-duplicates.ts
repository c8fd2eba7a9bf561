import { CONFIDENCE_RANK } from '../../common/duplicates';
import { compareTexts, compareTracks, type MatchableTrack, type TrackMatchScore, weigh } from './track-matcher';

export interface TrackPair<Track extends MatchableTrack = MatchableTrack> {
  track1: Track;
  track2: Track;
  score: TrackMatchScore;
}

export interface PairRules<Track> {
  /** The lowest overall score of a pair. */
  threshold?: number;
  /** Pairs that are passed over. */
  isHidden?(one: Track, other: Track): boolean;
}

/**
 * Every pair of the list that reaches the threshold, the smaller path first. Thousands of files can share one name, so
 * names are compared once, and only the tracks that can still reach the threshold after that.
 */
export function findPotentialDuplicates<Track extends MatchableTrack>(
  tracks: Track[],
  { threshold = 70, isHidden = () => false }: PairRules<Track> = {},
): TrackPair<Track>[] {
  const pairs: TrackPair<Track>[] = [];
  const namesakes = groupByName(tracks);
  for (const [index, group] of namesakes.entries()) {
    for (const others of namesakes.slice(index)) {
      const texts = compareTexts(group[0], others[0]);
      if (!texts) continue;
      const needsSound = weigh(texts, 100) < threshold;
      if (needsSound && weigh(texts, 100, 100) < threshold) continue;
      for (const [one, other] of combine(group, others)) {
        if (needsSound && !(one.fingerprint && other.fingerprint)) continue;
        const [track1, track2] = one.filePath < other.filePath ? [one, other] : [other, one];
        if (isHidden(track1, track2)) continue;
        const score = compareTracks(track1, track2, texts);
        if (score.overall >= threshold) pairs.push({ track1, track2, score });
      }
    }
  }
  return pairs;
}

/** Puts the surest pairs first. */
export function bySurety({ score: one }: TrackPair, { score: other }: TrackPair): number {
  return CONFIDENCE_RANK[other.confidence] - CONFIDENCE_RANK[one.confidence] || other.overall - one.overall;
}

function groupByName<Track extends MatchableTrack>(tracks: Track[]): [Track, ...Track[]][] {
  const groups = new Map<string, [Track, ...Track[]]>();
  for (const track of tracks) {
    const name = `${track.artist}\n${track.title}`;
    const group = groups.get(name);
    if (group) group.push(track);
    else groups.set(name, [track]);
  }
  return [...groups.values()];
}

/** Each track of one group with each of the other. Within one group, each pair once. */
function* combine<Item>(group: Item[], others: Item[]): Generator<[Item, Item]> {
  for (const [index, one] of group.entries()) {
    for (const other of group === others ? group.slice(index + 1) : others) yield [one, other];
  }
}
