import type { DuplicateClusterView } from './duplicates';

/** From this score on, of 100, two files sound alike. */
export const SIMILAR_SOUND = 70;

/**
 * Notes how much the files of a cluster sound like each other. Pairs with a file that it no longer shows do not count: who
 * reads "100%" beside a file takes another one that is shown for its copy.
 */
export function withAudioMatches<Cluster extends Pick<DuplicateClusterView, 'tracks' | 'groups'>>(cluster: Cluster) {
  const best = new Map(cluster.tracks.map(({ path }) => [path, 0]));
  const scores: number[] = [];
  for (const { track1Path, track2Path, fingerprintScore } of cluster.groups) {
    const [one, other] = [best.get(track1Path), best.get(track2Path)];
    if (one === undefined || other === undefined) continue;
    const score = fingerprintScore ?? 0;
    scores.push(score);
    best.set(track1Path, Math.max(one, score)).set(track2Path, Math.max(other, score));
  }
  const audioMatchCount = scores.filter((score) => score >= SIMILAR_SOUND).length;
  return {
    ...cluster,
    tracks: cluster.tracks.map((track) => ({
      ...track,
      metadata: { ...track.metadata, bestFingerprintScore: best.get(track.path) || undefined },
    })),
    audioMatchCount,
    metadataOnlyCount: scores.length - audioMatchCount,
    hasAudioMatch: audioMatchCount > 0 || undefined,
    maxFingerprintScore: audioMatchCount > 0 ? Math.max(...best.values()) : undefined,
  };
}
