/*
 * Fills the application's own tables with the markers and crates of a sample collection, as if
 * they had been read from Serato. Row ids are worked out from positions in the lists instead of
 * being read back, so rows that refer to each other must be built from the same list in the same
 * order. `writePreparation` also adds the row of the program itself, to which the crates refer by
 * its fixed id.
 */
import type { Database } from 'better-sqlite3';
import { DJ_PROGRAM_NAMES } from '../../common/dj';
import {
  djApps,
  djCrates,
  djCrateTracks,
  djCuePoints,
  djLoops,
  djTrackData,
} from '../../main/database/tables/dj-programs';
import { NEWEST, type SampleTrack } from './collection';
import type { SampleCrate } from './crates';
import { crateFile } from './serato-library';
import { writeRows } from './write-rows';

/** The library knows what stands in Serato, and nothing yet of the other programs. */
export const DJ_APP_ID = 1;

export function writePreparation(connection: Database, all: SampleTrack[]): void {
  writeRows(connection, djApps, [
    {
      id: DJ_APP_ID,
      slug: 'serato',
      name: DJ_PROGRAM_NAMES.serato,
      config: { maxCuePoints: 8, maxLoops: 8, supportsTrackColor: true, supportsBpmLock: true },
    },
  ]);
  // Unprepared tracks drop out before the rows are numbered. If tracks 1 and 3 are prepared and 2
  // is not, their rows get the ids 1 and 2.
  const prepared = all.flatMap(({ id, tags, preparation }) => (preparation ? { id, tags, ...preparation } : []));
  writeRows(
    connection,
    djTrackData,
    prepared.map(({ id, tags, color, isBpmLocked, firstBeat }, index) => ({
      id: index + 1,
      trackId: id,
      djAppId: DJ_APP_ID,
      trackColor: color ?? null,
      bpmLock: isBpmLocked,
      lastSyncedAt: new Date(NEWEST),
      beatgridFirstBeat: firstBeat,
      beatgridBpm: tags.bpm ?? null,
    })),
  );
  // Finds the row of a marker's track by the same index as above, so both must go through
  // `prepared` unchanged.
  const markersOf = <Marker extends object>(kind: (track: (typeof prepared)[number]) => Marker[]) =>
    prepared.flatMap((track, index) => kind(track).map((marker) => ({ djTrackDataId: index + 1, ...marker })));
  writeRows(
    connection,
    djCuePoints,
    markersOf(({ cuePoints }) => cuePoints),
  );
  writeRows(
    connection,
    djLoops,
    markersOf(({ loops }) => loops),
  );
}

export function writeCrates(connection: Database, crates: SampleCrate[], home: string): void {
  // The key is the whole path, because the same style or year comes up in many crates. A crate at
  // the top looks up an empty path, finds nothing and gets null as its parent.
  const ids = new Map(crates.map(({ names }, index) => [names.join('/'), index + 1]));
  writeRows(
    connection,
    djCrates,
    crates.map(({ names }, index) => ({
      id: index + 1,
      djAppId: DJ_APP_ID,
      name: names.at(-1) ?? '',
      path: names.join('/'),
      parentId: ids.get(names.slice(0, -1).join('/')) ?? null,
      sourceFilePath: crateFile(home, names),
    })),
  );
  writeRows(
    connection,
    djCrateTracks,
    crates.flatMap(({ tracks }, index) =>
      tracks.map(({ id }, sortOrder) => ({ crateId: index + 1, trackId: id, sortOrder })),
    ),
  );
}
