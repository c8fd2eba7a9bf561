/*
 * Searches the library for pairs of tracks that are likely to be the same. Candidate clusters are
 * found first, as lists of ids; then tracks and fingerprints are loaded for a few clusters at a
 * time, compared within each cluster, and the pairs sorted at the end. One counts object is
 * changed along the way and copied into each report, whose progress climbs from 5 to 92 and leaves
 * the rest to the saving.
 */
import type { DuplicateScanOptions, DuplicateScanProgress } from '../../../common/duplicates';
import type { DataSource } from '../../database/data-source';
import { inGroups } from '../../long-work';
import { readFingerprint } from '../../matching/fingerprint';
import { bySurety, findPotentialDuplicates, type TrackPair } from '../../matching/potential-duplicates';
import { findCandidateClusters, loadTracks, type ScannedTrack } from './candidate-clusters';

interface FoundDuplicates {
  /** The surest first. */
  pairs: TrackPair<ScannedTrack>[];
  totalComparisons: number;
  fingerprintMatchedDuplicates: number;
  tracksWithFingerprints: number;
}

type ScanReport = (progress: DuplicateScanProgress) => void;

/** After how many clusters the progress is told. */
const CLUSTERS_AT_A_TIME = 10;

/** Compares the library's tracks with their namesakes. Only reads. */
export function findDuplicates(
  db: DataSource,
  { threshold, folderId }: DuplicateScanOptions,
  report: ScanReport,
): FoundDuplicates {
  const counts = { totalTracks: 0, clustersProcessed: 0, totalClusters: 0, duplicatesFound: 0 };
  const message = 'Finding potential duplicate clusters...';
  report({ stage: 'clustering', progress: 5, ...counts, message });
  const clusters = findCandidateClusters(db, folderId);
  const totalClusters = clusters.length;
  // Adds up the cluster sizes, so tracks that are in no candidate cluster are not counted here.
  Object.assign(counts, { totalClusters, totalTracks: sum(clusters.map(({ length }) => length)) });
  report({
    stage: 'clustering',
    progress: 15,
    ...counts,
    message: `Found ${totalClusters} potential duplicate clusters`,
  });

  // Read once before the loop, so a pair that the user hides while the scan runs is not known
  // here.
  const isHidden = readHiddenPairs(db);
  const pairs: TrackPair<ScannedTrack>[] = [];
  let tracksWithFingerprints = 0;
  // Clusters of one group share a map of tracks, so the fingerprints may be dropped only after the
  // whole group has been compared. Without clusters the loop body never runs, and the progress is
  // never divided by zero.
  for (const group of inGroups(clusters, CLUSTERS_AT_A_TIME)) {
    const tracks = loadTracks(db, group.flat());
    tracksWithFingerprints += addFingerprints(db, tracks);
    for (const ids of group) {
      // An id for which loadTracks gave no track drops out of its cluster here.
      const cluster = ids.flatMap((id) => tracks.get(id) ?? []);
      for (const pair of findPotentialDuplicates(cluster, { threshold, isHidden })) pairs.push(pair);
    }
    // All of them together would take gigabytes.
    for (const track of tracks.values()) track.fingerprint = undefined;
    counts.clustersProcessed += group.length;
    counts.duplicatesFound = pairs.length;
    // This stage goes from 15 to 90. After 10 of 20 clusters it is 15 + floor(0.5 * 75) = 52.
    const progress = 15 + Math.floor((counts.clustersProcessed / totalClusters) * 75);
    report({
      stage: 'scanning',
      progress,
      ...counts,
      message: `Scanned ${counts.clustersProcessed}/${totalClusters} clusters...`,
    });
  }
  report({ stage: 'scoring', progress: 92, ...counts, message: 'Sorting and finalizing results...' });
  // The comparisons are worked out from the cluster sizes, not counted in the loop: n tracks make
  // n * (n - 1) / 2 pairs, so clusters of 3 and 2 tracks give 3 + 1 = 4. Hidden pairs are
  // included.
  return {
    pairs: pairs.sort(bySurety),
    totalComparisons: sum(clusters.map(({ length }) => (length * (length - 1)) / 2)),
    fingerprintMatchedDuplicates: pairs.filter(({ score }) => score.fingerprintScore !== undefined).length,
    tracksWithFingerprints,
  };
}

function sum(values: number[]): number {
  return values.reduce((total, value) => total + value, 0);
}

/** Yields how many of the tracks have one. */
function addFingerprints(db: DataSource, tracks: ReadonlyMap<number, ScannedTrack>): number {
  // The plus keeps SQLite from going through all that are completed.
  const rows = db.query<{ trackId: number; fingerprint: string; duration: number }>(
    `SELECT trackId, fingerprint, duration FROM audio_fingerprints
    WHERE +status = 'completed' AND trackId IN (SELECT value FROM json_each(?))`,
    [JSON.stringify([...tracks.keys()])],
  );
  // The ids went in as a single JSON parameter, so SQLite's limit on the number of parameters does
  // not apply. The tracks in the map are changed in place, which is how the comparison gets to see
  // their fingerprints.
  for (const { trackId, fingerprint, duration } of rows) {
    const track = tracks.get(trackId);
    if (track) track.fingerprint = readFingerprint(fingerprint, duration);
  }
  return rows.length;
}

/** The pairs that the user never wants to see again. */
function readHiddenPairs(db: DataSource): (one: ScannedTrack, other: ScannedTrack) => boolean {
  const rows = db.query<{ track1Path: string; track2Path: string }>(
    'SELECT track1Path, track2Path FROM duplicate_hidden',
  );
  const hidden = new Set(rows.map(({ track1Path, track2Path }) => pairKey(track1Path, track2Path)));
  // With nothing hidden, the size check spares building a key for each pair that is asked about.
  return (one, other) => hidden.size > 0 && hidden.has(pairKey(one.filePath, other.filePath));
}

/** Stands for two files, the smaller path first. No path holds the character between them. */
function pairKey(track1Path: string, track2Path: string): string {
  return `${track1Path}\0${track2Path}`;
}
