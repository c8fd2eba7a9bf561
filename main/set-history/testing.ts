/*
 * Sets up a temporary history for tests and lets them question it through the real handlers. Rows
 * are written directly through the test database, while answers come through the worker, which
 * opens the same file by its path. A test adds tracks and plays, calls cutSets, then asks; at the
 * end it calls close.
 */
import type { SetHistoryWindow } from '../../common/set-history';
import { installTestShell } from '../../platform/testing';
import { openTestDatabase } from '../database/testing';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import { setAuthenticated } from '../shell/requests';
import { refreshMaterializedSets } from './materialize-sets';
import { SetHistoryServices } from './set-history-services';

/**
 * These ids are used twice, for the rows of dj_apps and for the djAppId of each play, so the two
 * agree.
 */
export const PROGRAMS = { serato: 1, virtualdj: 2, djay: 3 } as const;

export const ALL_GIGS: SetHistoryWindow = { start: new Date(0), end: new Date('2100-01-01'), kinds: ['gig'] };

interface TestPlay {
  /** Left out for a file that the library does not have. */
  track?: number;
  /**
   * Left out, it becomes "/music/7.mp3" for track 7, the same path that addTrack stores.
   */
  path?: string;
  at: Date;
  seconds?: number | null;
  deck?: number;
  bpm?: number | null;
  isLoaded?: boolean;
}

/** A library of its own whose history can be asked for as the window does. */
export async function openTestHistory() {
  const shell = installTestShell();
  setAuthenticated(true);
  const db = openTestDatabase();
  // With a write-ahead log the worker's connection can read while the test's own connection
  // writes.
  db.handle.pragma('journal_mode = WAL');
  const worker = new DatabaseWorkerService();
  await worker.initialize(db.path);
  // Both arguments are passed, so the defaults of the application are not touched.
  new SetHistoryServices(db, worker).setupHandlers();
  db.run("INSERT INTO folders (id, path) VALUES (1, '/music')");
  for (const [slug, id] of Object.entries(PROGRAMS))
    db.run('INSERT INTO dj_apps (id, slug, name) VALUES (?, ?, ?)', [id, slug, `The ${slug}`]);
  return {
    ask: shell.invoke.bind(shell),
    db,
    worker,
    addTrack(id: number, tags: object | null): void {
      // Null tags are stored as SQL NULL, not as the JSON text "null", which makes a track without
      // any facts.
      db.run('INSERT INTO tracks (id, filePath, isVideo, folderId, tags) VALUES (?, ?, 0, 1, ?)', [
        id,
        `/music/${id}.mp3`,
        tags && JSON.stringify(tags),
      ]);
    },
    addPlays(program: keyof typeof PROGRAMS, sessionId: number | null, plays: TestPlay[], hardware = 'Mixer'): void {
      // The insert names no setId: a play belongs to no set until cutSets has run.
      for (const { track = null, path, at, seconds = null, deck = null, bpm = null, isLoaded = false } of plays)
        db.run(
          `INSERT INTO dj_play_history (djAppId, trackId, originalFilePath, playedAt, playEndedAt, playDurationSec, deckNumber,
             bpmAtPlay, isLoaded, sessionId, sessionHardware) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
          [
            PROGRAMS[program],
            track,
            path ?? `/music/${track}.mp3`,
            at,
            seconds && new Date(at.getTime() + seconds * 1000),
            seconds,
            deck,
            bpm,
            isLoaded,
            sessionId,
            hardware,
          ],
        );
    },
    cutSets: () => refreshMaterializedSets(db.handle),
    async close(): Promise<void> {
      // The worker lets go of the file before the test's own connection is closed.
      await worker.close();
      db.close();
    },
  };
}

export type TestHistory = Awaited<ReturnType<typeof openTestHistory>>;
