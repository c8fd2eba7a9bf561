import type { Database } from 'better-sqlite3';
import { duplicateGroups, duplicateScans } from '../../main/database/tables/duplicates';
import { NEWEST, type SampleTrack } from './collection';
import { writeRows } from './write-rows';

/** The pairs that a scan for duplicates would find: each copy with the song that it repeats. */
export function writeDuplicates(connection: Database, all: SampleTrack[]): void {
  const originals = new Map<number, SampleTrack>();
  const pairs: [SampleTrack, SampleTrack][] = [];
  for (const track of all) {
    const original = originals.get(track.work);
    if (!original) originals.set(track.work, track);
    else if (track.isCopy) pairs.push(original.filePath < track.filePath ? [original, track] : [track, original]);
  }
  const startedAt = new Date(NEWEST);
  writeRows(connection, duplicateScans, [
    {
      id: 1,
      status: 'completed',
      totalTracks: all.length,
      groupsFound: pairs.length,
      threshold: 70,
      startedAt,
      completedAt: new Date(NEWEST + 60_000),
      scanDuration: 60_000,
    },
  ]);
  writeRows(
    connection,
    duplicateGroups,
    pairs.map(([first, second]) => ({
      scanId: 1,
      confidence: 'high',
      confidenceScore: 97,
      duplicateType: 'exact',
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
    })),
  );
}

function seenByScan({ tags }: SampleTrack) {
  const { artist, title, bpm, duration, fileSize } = tags;
  return { artist: artist?.join(', '), title, bpm, duration, fileSize };
}
