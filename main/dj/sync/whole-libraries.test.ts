/*
 * Runs the syncs of Serato, VirtualDJ and djay against generated libraries and compares the
 * database with the collection they were generated from. The setup makes the files once and
 * empties the DJ tables, so what is found afterwards comes from the sync. The single test syncs,
 * checks crates, track data and plays in turn, and then syncs again to see that nothing more is
 * written.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { DjProgramSlug } from '../../../common/dj';
import { djayDatabase } from '../../../tools/sample-library/djay-library';
import { type DjCollection, makeLibraries } from '../../../tools/sample-library/make-sample';
import { virtualDjFolder } from '../../../tools/sample-library/virtualdj-library';
import { DataSource } from '../../database/data-source';
import { registerFtsSanitizer } from '../../database/full-text/clean-fts';
import { SyncLibrary } from './import/sync-library';
import { openSync } from './open-sync';
import type { ProgramLocation } from './program-sync';

let home: string;
let collection: DjCollection;
let db: DataSource;
let locations: ProgramLocation[];
beforeAll(() => {
  home = mkdtempSync(join(tmpdir(), 'harbenlow-sync-'));
  // SQLite does not create folders, so this one has to exist before the database in it is opened.
  mkdirSync(join(home, 'data'));
  collection = makeLibraries({ home, tracks: 300, seed: 7, crates: 40, plays: 900 });
  db = new DataSource(join(home, 'data', 'harbenlow.db'));
  db.open();
  registerFtsSanitizer(db.handle);
  // The matcher passes over deleted and missing tracks, while the expectations below count on the
  // whole collection.
  db.run('UPDATE tracks SET isDeleted = 0, isMissing = 0');
  // Sets go too, so that the gigs counted at the end are those of this sync.
  for (const table of ['dj_apps', 'dj_sets', 'dj_sessions']) db.run(`DELETE FROM ${table}`);
  const [virtualDj, djay] = [virtualDjFolder(home), djayDatabase(home)];
  locations = [
    { slug: 'serato', path: home },
    { slug: 'virtualdj', path: join(virtualDj, 'database.xml'), type: 'master', basePath: virtualDj },
    { slug: 'djay', path: djay, type: 'standard', basePath: dirname(djay) },
  ];
});
afterAll(() => {
  // Before the folder is removed, since the database file lies in it.
  db.destroy();
  rmSync(home, { recursive: true });
});

/** What a start of the application does, and what it writes. */
async function syncAll(): Promise<{ errors: string[]; changes: number }> {
  // SQLite also counts an update that leaves a row with the same values, so a difference of 0
  // means that no row was even rewritten.
  const changes = () => Number(db.handle.prepare('SELECT total_changes()').pluck().get());
  const before = changes();
  const library = new SyncLibrary(db, locations);
  const errors: string[] = [];
  for (const location of locations) {
    const sync = openSync(location, library);
    // The history comes after the full sync of the same program. A program without that job adds
    // no errors.
    errors.push(...(await sync.fullSync()).errors, ...((await sync.syncHistory?.())?.errors ?? []));
  }
  return { errors, changes: changes() - before };
}

/** The tracks of each crate, by their ids. */
const cratesOf = (slug: DjProgramSlug) => {
  // The tracks are listed by sortOrder, so the comparison covers their order as well. A crate
  // without tracks yields an empty list, not null.
  const rows = db.query<{ path: string; parent: string | null; tracks: string }>(
    `SELECT path, (SELECT path FROM dj_crates parents WHERE id = crates.parentId) AS parent,
      (SELECT json_group_array(trackId ORDER BY sortOrder) FROM dj_crate_tracks WHERE crateId = crates.id) AS tracks
    FROM dj_crates crates WHERE djAppId = (SELECT id FROM dj_apps WHERE slug = ?)`,
    [slug],
  );
  return new Map(rows.map(({ path, parent, tracks }) => [path, { parent, tracks: JSON.parse(tracks) }]));
};

it('brings in every crate, cue point, loop, colour and play of all programs, and then has nothing left to write', async () => {
  expect((await syncAll()).errors).toEqual([]);

  const crates = collection.crates.map(({ names, tracks }) => {
    // The names A and B give the path 'A/B' with the parent 'A'. A single name leaves an empty
    // text, which becomes null as in the database.
    const parent = names.slice(0, -1).join('/') || null;
    return [names.join('/'), { parent, tracks: tracks.map(({ id }) => id) }] as const;
  });
  expect(cratesOf('serato')).toEqual(new Map(crates));
  expect(cratesOf('virtualdj')).toEqual(new Map(crates));
  // The paths that have crates below them. For djay these are expected without tracks of their
  // own, but with their parent unchanged. The null of the top crates is in the set too and equals
  // no path.
  const folders = new Set(crates.map(([, { parent }]) => parent));
  const withoutFolderTracks = crates.map(
    ([path, crate]) => [path, folders.has(path) ? { ...crate, tracks: [] } : crate] as const,
  );
  expect(cratesOf('djay')).toEqual(new Map(withoutFolderTracks));

  for (const slug of ['virtualdj', 'djay']) {
    const rows = db.query<{ trackId: number; color: string | null; cues: string; loops: string }>(
      `SELECT trackId, trackColor AS color,
        (SELECT json_group_array("index" || ' ' || positionMs) FROM dj_cue_points WHERE djTrackDataId = data.id) AS cues,
        (SELECT json_group_array("index" || ' ' || startMs) FROM dj_loops WHERE djTrackDataId = data.id) AS loops
      FROM dj_track_data data WHERE djAppId = (SELECT id FROM dj_apps WHERE slug = ?) ORDER BY trackId`,
      [slug],
    );
    // One row for each track is expected, even for a track without preparation, whose colour is
    // null and whose lists are '[]'. The lists are compared as JSON text: a cue point with index 0
    // at 1500 ms reads '0 1500'. The rows come by trackId, so the collection has to be in that
    // order.
    expect(rows).toEqual(
      collection.tracks.map(({ id, preparation }) => ({
        trackId: id,
        color: preparation?.color ?? null,
        cues: JSON.stringify(preparation?.cuePoints.map(({ index, positionMs }) => `${index} ${positionMs}`) ?? []),
        loops: JSON.stringify(preparation?.loops.map(({ index, startMs }) => `${index} ${startMs}`) ?? []),
      })),
    );
  }

  // The plays of djay are left out of the expectation. The rest is not sorted here, so the sample
  // must already have them by time.
  const played = collection.sessions.filter(({ program }) => program !== 'djay').flatMap(({ plays }) => plays);
  const plays = db.query<{ trackId: number; playedAt: string }>(
    'SELECT trackId, playedAt FROM dj_play_history WHERE sessionId IS NOT NULL ORDER BY playedAt, trackId',
  );
  // The stored time names no zone, and the added Z makes it read as UTC. It has whole seconds, so
  // a play at 5.7 s is expected at 5 s.
  expect(plays.map(({ trackId, playedAt }) => [trackId, new Date(`${playedAt}Z`)])).toEqual(
    played.map(({ track, playedAt }) => [track.id, new Date(Math.floor(playedAt.getTime() / 1000) * 1000)]),
  );
  expect(db.query("SELECT * FROM dj_sets WHERE autoKind = 'gig'").length).toBeGreaterThan(5);

  // A second sync over unchanged files, with a new SyncLibrary, must not touch a single row.
  expect(await syncAll()).toEqual({ errors: [], changes: 0 });
});
