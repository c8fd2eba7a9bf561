/*
 * Builds a library on disk for tests and joins the duplicate services to it, with a real database,
 * a real worker and a folder of real files. Requests go through `ask`, which passes them to the
 * test shell in which the handlers were set up. What the DJ side would do is replaced by two
 * mocks, handed out so that a test can look at their calls. Each library has to be closed by the
 * test that opened it.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { vi } from 'vitest';
import type { TrackTags } from '../../common/library';
import { installTestShell, type TestWindow } from '../../platform/testing';
import { makeUserFolder } from '../../tests/folders';
import { openTestDatabase } from '../database/testing';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import { CrateRepository } from '../dj/crates/crate-repository';
import type { LaterFeatures } from '../later-features';
import { makeTestDeletion, SYSTEM_DRIVE } from '../library/deletion/testing';
import { TrackRepository } from '../library/tracks/track-repository';
import { Drives } from '../library/volumes/drives';
import { VolumeRepository } from '../library/volumes/volume-repository';
import { PlaylistServices } from '../playlists/playlist-services';
import { setAuthenticated } from '../shell/requests';
import { DuplicateServices } from './duplicate-services';

/** A library with a folder of its own, whose duplicates can be asked for as the window does. */
export async function openTestLibrary() {
  const shell = installTestShell();
  const window = (await shell.windows.create({ width: 900, height: 700 })) as TestWindow;
  setAuthenticated(true);
  const db = openTestDatabase();
  // With a write-ahead log, other connections can go on reading while one writes. It is set before
  // the worker is given the path of the same database.
  db.handle.pragma('journal_mode = WAL');
  const worker = new DatabaseWorkerService();
  await worker.initialize(db.path);
  const home = makeUserFolder();
  // `addTrack` files its tracks under this folder's id, 1.
  db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [home]);

  const tracks = new TrackRepository(db);
  const replaceTrackInAllCrates = vi.fn(async () => ({ success: true, cratesModified: 0, errors: [] }));
  const addCrates = vi.fn();
  const playlists = new PlaylistServices();
  const later: LaterFeatures = {};
  const deletion = makeTestDeletion(tracks, home, undefined, later);
  const services = new DuplicateServices(
    {
      library: {
        deletion,
        volumes: { drives: new Drives(new VolumeRepository(db), async () => [SYSTEM_DRIVE]) },
        libraryScan: { isLibraryScanningActive: () => false },
      },
      dj: {
        crates: { crates: new CrateRepository(db), service: { replaceTrackInAllCrates } },
        handOver: { addCrates },
      },
      playlists,
    },
    db,
    worker,
  );
  // Deletion is built first because the services need it, yet it needs their resolver. So it was
  // given the empty `later` object, which is filled here.
  later.checkForCopy = (trackId) => services.resolver.checkForCopy(trackId);
  deletion.setupHandlers();
  services.setupHandlers();
  return {
    ask: shell.invoke.bind(shell),
    window,
    db,
    services,
    playlists,
    replaceTrackInAllCrates,
    addCrates,
    pathOf: (name: string) => join(home, name),
    /** Yields the track's id. */
    addTrack(name: string, tags: TrackTags): number {
      const path = join(home, name);
      // The content is the name itself, so files with different names also differ in their bytes.
      writeFileSync(path, name);
      const id = tracks.addTrack(path, 1)?.id ?? 0;
      tracks.updateTrackTags(id, tags);
      return id;
    },
    // The worker and the database close only after the services that use them have been stopped,
    // and the folder goes last.
    async close(): Promise<void> {
      services.stop();
      await worker.close();
      db.close();
      rmSync(home, { recursive: true });
    },
  };
}

export type TestLibrary = Awaited<ReturnType<typeof openTestLibrary>>;
