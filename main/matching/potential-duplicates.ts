import { CONFIDENCE_RANK } from '../../common/duplicates';
import {
  compareNames,
  compareTracks,
  type MatchableTrack,
  type NameScores,
  type PairScores,
  type PreparedName,
  prepareName,
  weigh,
} from './compare-tracks';
import { compareArtists } from './text-similarity';

export interface TrackPair<Track extends MatchableTrack = MatchableTrack> {
  track1: Track;
  track2: Track;
  score: PairScores;
}

interface PairRules<Track> {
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
      const haveSound = group.hasSound && others.hasSound;
      const artistScore = compareArtists(group.name.artistWords, others.name.artistWords);
      if (bestScore({ artistScore, titleScore: 100 }, haveSound) < threshold) continue;
      const names = compareNames(group.name, others.name);
      if (!names || bestScore(names, haveSound) < threshold) continue;
      const needsSound = bestScore(names, false) < threshold;
      for (const [one, other] of combine(group.tracks, others.tracks)) {
        if (needsSound && !(one.fingerprint && other.fingerprint)) continue;
        const [track1, track2] = one.filePath < other.filePath ? [one, other] : [other, one];
        if (isHidden(track1, track2)) continue;
        const score = compareTracks(track1, track2, names);
        if (score.overall >= threshold) pairs.push({ track1, track2, score });
      }
    }
  }
  return pairs;
}

/** The highest score that two tracks of these names can reach, when they have all else in common. */
function bestScore(names: NameScores, haveSound: boolean): number {
  return Math.max(weigh(names, 100), haveSound ? weigh(names, 100, 100) : 0);
}

/** Puts the surest pairs first. */
export function bySurety({ score: one }: TrackPair, { score: other }: TrackPair): number {
  return CONFIDENCE_RANK[other.confidence] - CONFIDENCE_RANK[one.confidence] || other.overall - one.overall;
}

interface Namesakes<Track> {
  name: PreparedName;
  tracks: Track[];
  /** Whether one of them has a fingerprint. */
  hasSound: boolean;
}

function groupByName<Track extends MatchableTrack>(tracks: Track[]): Namesakes<Track>[] {
  const groups = new Map<string, Namesakes<Track>>();
  for (const track of tracks) {
    const key = `${track.artist}\n${track.title}`;
    const group = groups.get(key) ?? { name: prepareName(track), tracks: [], hasSound: false };
    group.tracks.push(track);
    group.hasSound ||= track.fingerprint !== undefined;
    groups.set(key, group);
  }
  return [...groups.values()];
}

/** Each track of one group with each of the other. Within one group, each pair once. */
function* combine<Item>(group: Item[], others: Item[]): Generator<[Item, Item]> {
  for (const [index, one] of group.entries()) {
    for (const other of group === others ? group.slice(index + 1) : others) yield [one, other];
  }
}
