/*
 * Pairs sample tracks that share a work number, groups the pairs with the application's own
 * clustering, and stores them as one completed scan with its clusters and pairs. The rows refer to
 * each other by ids set here: the scan is 1, and a cluster's id is its place in the list plus one.
 */
import type { Database } from 'better-sqlite3';
import { duplicateClusters, duplicateGroups, duplicateScans } from '../../main/database/tables/duplicates';
import { clusterDuplicates } from '../../main/duplicates/scan/cluster-duplicates';
import { NEWEST, type SampleTrack } from './collection';
import { writeRows } from './write-rows';

/** The pairs that a scan for duplicates would find: each copy with the song that it repeats. */
export function writeDuplicates(connection: Database, all: SampleTrack[]): void {
  const originals = new Map<number, SampleTrack>();
  const pairs: [SampleTrack, SampleTrack][] = [];
  for (const track of all) {
    // The first track of a work stands for it, whether or not it is a copy itself. Later copies
    // are paired with that one and not with each other, so three tracks of one work give two
    // pairs. Within a pair the lesser path comes first, whatever the order of the tracks.
    const original = originals.get(track.work);
    if (!original) originals.set(track.work, track);
    else if (track.isCopy) pairs.push(original.filePath < track.filePath ? [original, track] : [track, original]);
  }
  const rows = pairs.map(([first, second]) => ({
    scanId: 1,
    confidence: 'high' as const,
    confidenceScore: 97,
    duplicateType: 'exact' as const,
    track1Path: first.filePath,
    track1Metadata: seenByScan(first),
    track1Id: first.id,
    track2Path: second.filePath,
    track2Metadata: seenByScan(second),
    track2Id: second.id,
    reasoning: { artistMatch: 'Same artist', titleMatch: 'Same title', bpmMatch: 'Same tempo' },
    artistScore: 100,
    titleScore: 100,
    bpmScore: 100,
  }));
  const clusters = clusterDuplicates(rows);
  const startedAt = new Date(NEWEST);
  writeRows(connection, duplicateScans, [
    {
      id: 1,
      status: 'completed',
      totalTracks: all.length,
      groupsFound: pairs.length,
      clustersCreated: clusters.length,
      threshold: 70,
      startedAt,
      completedAt: new Date(NEWEST + 60_000),
      scanDuration: 60_000,
    },
  ]);
  writeRows(
    connection,
    duplicateClusters,
    clusters.map(({ paths, metadata, confidence }, index) => ({
      id: index + 1,
      scanId: 1,
      confidence,
      avgConfidenceScore: 97,
      trackCount: paths.length,
      representativeArtist: metadata.artist,
      representativeTitle: metadata.title,
      representativeBpm: metadata.bpm,
    })),
  );
  // This must go through the same list in the same order as the cluster rows: pairs of the cluster
  // at index 2 point to id 3.
  writeRows(
    connection,
    duplicateGroups,
    clusters.flatMap((cluster, index) => cluster.pairs.map((pair) => ({ ...pair, clusterId: index + 1 }))),
  );
}

function seenByScan({ tags }: SampleTrack) {
  const { artist, title, bpm, duration, fileSize } = tags;
  return { artist: artist?.[0], title, bpm, duration, fileSize };
}
