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
import type { Chance } from './chance';
import { NEWEST, type SampleTrack } from './collection';
import { GENRES } from './words';
import { writeRows } from './write-rows';

/** The collection was prepared in one program. */
export const DJ_APP_ID = 1;

const COLORS = ['#cc0000', '#cc8800', '#88cc00', '#00cccc', '#0000cc', '#cc00cc'];
const CUE_NAMES = ['Intro', 'Vocal', 'Drop', 'Break', 'Outro', 'Mix out', null, null];
const OCCASIONS = ['Weddings', 'Club', 'Warm Up', 'Bar', 'Radio', 'Festival', 'Corporate', 'After Hours'];

/** What the collection's owner prepared in a DJ program: cue points, loops and crates. */
export function writePreparation(connection: Database, chance: Chance, all: SampleTrack[]): void {
  writeRows(connection, djApps, [
    {
      id: DJ_APP_ID,
      slug: 'serato',
      name: DJ_PROGRAM_NAMES.serato,
      config: { maxCuePoints: 8, maxLoops: 8, supportsTrackColor: true, supportsBpmLock: true },
    },
  ]);
  const prepared = all.filter(() => chance.happens(0.6));
  writeRows(
    connection,
    djTrackData,
    prepared.map(({ id, tags }, index) => ({
      id: index + 1,
      trackId: id,
      djAppId: DJ_APP_ID,
      trackColor: chance.happens(0.2) ? chance.pick(COLORS) : null,
      bpmLock: chance.happens(0.1),
      lastSyncedAt: new Date(NEWEST),
      beatgridFirstBeat: chance.whole(0, 900) / 1000,
      beatgridBpm: tags.bpm ?? null,
    })),
  );
  writeRows(
    connection,
    djCuePoints,
    prepared.flatMap((_, track) =>
      Array.from({ length: chance.whole(0, 5) }, (_, slot) => ({
        djTrackDataId: track + 1,
        index: slot,
        positionMs: slot * 30_000 + chance.whole(0, 20_000),
        color: chance.pick(COLORS),
        name: chance.pick(CUE_NAMES),
      })),
    ),
  );
  writeRows(
    connection,
    djLoops,
    prepared.flatMap((_, track) => {
      if (!chance.happens(0.15)) return [];
      const startMs = chance.whole(0, 120_000);
      return [{ djTrackDataId: track + 1, index: 0, startMs, endMs: startMs + 8000, color: null, name: null }];
    }),
  );
  writeCrates(connection, chance, all);
}

/** A crate for each occasion, and within it one for each style of music. */
function writeCrates(connection: Database, chance: Chance, all: SampleTrack[]): void {
  const styles = GENRES.map(({ names }) => names[0]?.replaceAll('/', '-') ?? '');
  const crates = OCCASIONS.flatMap((occasion, place) => {
    const parentId = place * (styles.length + 1) + 1;
    return [
      { id: parentId, djAppId: DJ_APP_ID, name: occasion, path: occasion, parentId: null },
      ...styles.map((name, style) => ({
        id: parentId + style + 1,
        djAppId: DJ_APP_ID,
        name,
        path: `${occasion}/${name}`,
        parentId,
      })),
    ];
  });
  writeRows(connection, djCrates, crates);
  const size = Math.min(300, all.length / 10);
  writeRows(
    connection,
    djCrateTracks,
    crates.flatMap(({ id }) => {
      const trackIds = new Set(Array.from({ length: chance.whole(0, size) }, () => chance.favourite(all).id));
      return [...trackIds].map((trackId, sortOrder) => ({ crateId: id, trackId, sortOrder }));
    }),
  );
}
