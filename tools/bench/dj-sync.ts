/*
 * Times the sync of Serato, VirtualDJ and djay Pro into a copy of the sample library, and the same
 * files read by the bare readers. The rows share that copy through a module variable, so their
 * order matters: the first sync has to find it empty of DJ data, and later rows build on what it
 * stored. The last row leaves the copy alone and asks the running application to sync instead.
 */
import { copyFileSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { type DataSource, openDataSource } from '../../main/database/data-source';
import { DjayProDatabaseReader } from '../../main/dj/djay/library-reader';
import { DjayProPlaylistReader } from '../../main/dj/djay/playlist-reader';
import { SeratoCrateReader } from '../../main/dj/serato/crate-reader';
import { SeratoDatabaseReader } from '../../main/dj/serato/database-reader';
import { SeratoSessionReader } from '../../main/dj/serato/session-reader';
import { SyncLibrary } from '../../main/dj/sync/import/sync-library';
import { openSync } from '../../main/dj/sync/open-sync';
import type { LocationOf, ProgramLocation } from '../../main/dj/sync/program-sync';
import { VirtualDJDatabaseReader } from '../../main/dj/virtualdj/database-reader';
import { VirtualDJHistoryReader } from '../../main/dj/virtualdj/history-reader';
import { VirtualDJPlaylistReader } from '../../main/dj/virtualdj/playlist-reader';
import { djayDatabase } from '../sample-library/djay-library';
import { virtualDjFolder } from '../sample-library/virtualdj-library';
import type { Bench } from './bench';
import type { Figure, Row } from './row';
import { time } from './timing';

const TABLES = ['dj_apps', 'dj_sets', 'dj_sessions'];

/** On a library of its own, which knows nothing of the DJ programs until the first of these rows. */
let library: DataSource | undefined;

/**
 * Makes the copy at the first call and hands out the same open connection after that. Reading the
 * database path from the bench also creates the sample library if it is not there yet.
 */
function openLibrary({ home, database }: Bench): DataSource {
  if (library) return library;
  const path = join(home, 'data', 'dj-sync.db');
  rmSync(path, { force: true });
  copyFileSync(database, path);
  library = openDataSource(path);
  // The tracks stay in the copy, but the stored DJ apps, sets and sessions go. With them left in,
  // the first sync would not be a first one.
  for (const table of TABLES) library.run(`DELETE FROM ${table}`);
  return library;
}

const seratoOf = ({ home }: Bench): LocationOf<'serato'> => ({ slug: 'serato', path: home });
const virtualDjOf = ({ home }: Bench): LocationOf<'virtualdj'> => {
  const basePath = virtualDjFolder(home);
  // The sync needs both paths: the database file itself, and the folder around it, where the
  // playlists and the history are looked for.
  return { slug: 'virtualdj', path: join(basePath, 'database.xml'), type: 'master', basePath };
};
const djayOf = ({ home }: Bench): LocationOf<'djay'> => {
  const path = djayDatabase(home);
  return { slug: 'djay', path, type: 'standard', basePath: dirname(path) };
};

/** Everything that a start reads of all three programs, plays included. */
function syncAll(bench: Bench, job: 'fullSync' | 'incrementalSync'): Promise<number> {
  const locations: ProgramLocation[] = [seratoOf(bench), virtualDjOf(bench), djayOf(bench)];
  // Stands outside the timed function, so copying and opening the library at the first call does
  // not count as sync time.
  const pass = new SyncLibrary(openLibrary(bench), locations);
  return time(async () => {
    for (const location of locations) {
      const sync = openSync(location, pass);
      // One program after the other, each with its tracks before its history. A sync without a
      // syncHistory method skips that step.
      await sync[job]();
      await sync.syncHistory?.();
    }
  });
}

/** The same files with the readers alone. */
function readAll(bench: Bench): Promise<number> {
  const [virtualDj, djay] = [virtualDjOf(bench), djayOf(bench)];
  return time(async () => {
    await new SeratoDatabaseReader(bench.home).readTracks();
    await new SeratoCrateReader(bench.home).readAllCrates();
    await new SeratoSessionReader(bench.home).readAllSessions();
    await new VirtualDJDatabaseReader(virtualDj.path).readTracks();
    await new VirtualDJPlaylistReader(join(virtualDj.basePath, 'MyLists')).readAllPlaylists();
    await new VirtualDJHistoryReader(virtualDj.basePath).readAllSessions();
    const reader = new DjayProDatabaseReader(djay.path);
    await reader.open();
    await reader.readTracks();
    // Borrows the connection and the schema of the track reader, so it must come after open() and
    // before close().
    await new DjayProPlaylistReader(reader.connection, reader.schema, djay).readAllPlaylists();
    reader.close();
  });
}

async function beside(bench: Bench, sync: () => Promise<number>): Promise<Figure> {
  // The bare pass comes before the sync and not beside it, so the two do not compete for the disk.
  const bare = await readAll(bench);
  return { milliseconds: await sync(), bare };
}

/**
 * Keep the first-time row at the head: any sync before it would fill the shared library.
 */
export const djSync: Row[] = [
  {
    work: 'Sync all DJ programs for the first time',
    measure: (bench) => beside(bench, () => syncAll(bench, 'fullSync')),
  },
  {
    work: 'Sync them again, nothing changed',
    limit: { timesBare: 2 },
    async measure(bench) {
      // Its time is thrown away. It brings the library up to date, so the next pass finds nothing
      // changed even when this row runs alone.
      await syncAll(bench, 'fullSync');
      return beside(bench, () => syncAll(bench, 'fullSync'));
    },
  },
  {
    work: 'Look for changes in them, as every five minutes',
    limit: { milliseconds: 1000 },
    async measure(bench) {
      // Also untimed: it takes in whatever is still new, and the second pass then measures a look
      // that finds nothing.
      await syncAll(bench, 'incrementalSync');
      return { milliseconds: await syncAll(bench, 'incrementalSync') };
    },
  },
];

/** In the running application, with a window that follows it. */
export const djSyncInApplication: Row = {
  work: 'Sync the DJ programs while the window is used',
  async measure(bench) {
    // Waits until the user is signed in and the work of the start is done, which would otherwise
    // fall into the measured time.
    await bench.page();
    const running = await bench.application();
    return running.watch(() => time(() => running.application.ask('dj:serato:sync')));
  },
};
