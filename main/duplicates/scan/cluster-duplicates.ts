import { CONFIDENCE_RANK, type DuplicateConfidence, type PairTrackMetadata } from '../../../common/duplicates';

export interface LinkedPair {
  track1Path: string;
  track1Metadata: PairTrackMetadata;
  track2Path: string;
  track2Metadata: PairTrackMetadata;
  confidence: DuplicateConfidence;
  confidenceScore: number;
}

/** Tracks that hang together, though not each with each. */
export interface TrackCluster<Pair extends LinkedPair> {
  /** In the order in which the pairs named them. */
  paths: string[];
  /** The tags of the first track. */
  metadata: PairTrackMetadata;
  /** How sure the surest pair is. */
  confidence: DuplicateConfidence;
  pairs: Pair[];
}

/** Joins pairs that share a track. The surest clusters come first, and of these the largest. */
export function clusterDuplicates<Pair extends LinkedPair>(pairs: Pair[]): TrackCluster<Pair>[] {
  const clusters = new Map<string, TrackCluster<Pair>>();
  const clusterOf = (path: string, metadata: PairTrackMetadata) => {
    const known = clusters.get(path);
    if (known) return known;
    const alone: TrackCluster<Pair> = { paths: [path], metadata, confidence: 'low', pairs: [] };
    clusters.set(path, alone);
    return alone;
  };
  for (const pair of pairs) {
    const one = clusterOf(pair.track1Path, pair.track1Metadata);
    const other = clusterOf(pair.track2Path, pair.track2Metadata);
    const [cluster, joining] = one.paths.length < other.paths.length ? [other, one] : [one, other];
    if (cluster !== joining) {
      for (const path of joining.paths) {
        cluster.paths.push(path);
        clusters.set(path, cluster);
      }
      for (const joined of joining.pairs) cluster.pairs.push(joined);
      cluster.confidence = surer(cluster.confidence, joining.confidence);
    }
    cluster.pairs.push(pair);
    cluster.confidence = surer(cluster.confidence, pair.confidence);
  }
  return [...new Set(clusters.values())].sort(
    (one, other) =>
      CONFIDENCE_RANK[other.confidence] - CONFIDENCE_RANK[one.confidence] || other.paths.length - one.paths.length,
  );
}

function surer(one: DuplicateConfidence, other: DuplicateConfidence): DuplicateConfidence {
  return CONFIDENCE_RANK[one] >= CONFIDENCE_RANK[other] ? one : other;
}
