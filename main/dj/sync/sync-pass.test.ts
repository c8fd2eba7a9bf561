/*
 * Checks a sync pass with a real thread, a database on disk and a small VirtualDJ library. One
 * read must bring in the cue point and report its progress, and after a stop both the running and
 * the next read must be rejected.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DjSyncProgress } from '../../../common/dj';
import { StoppedError } from '../../jobs';
import { SyncPass } from './sync-pass';
import { TestSync } from './testing';

let bench: TestSync;
beforeEach(() => {
  bench = new TestSync();
  // The thread opens the same database file by its path while this connection stays open. With
  // WAL, readers and a writer do not block each other.
  bench.db.handle.pragma('journal_mode = WAL');
  bench.addDrive('MUSIC', 'a.mp3');
});
afterEach(() => bench.end());

test('reads libraries on a thread, until it is stopped', async () => {
  const song = `<Song FilePath="${join(bench.folder, 'MUSIC/a.mp3')}"><Poi Pos="1" Type="cue" Num="1" /></Song>`;
  const path = bench.write('VirtualDJ/database.xml', `<VirtualDJ_Database>${song}</VirtualDJ_Database>`);
  const location = { slug: 'virtualdj', path, type: 'master', basePath: join(bench.folder, 'VirtualDJ') } as const;
  const stop = new AbortController();
  const pass = new SyncPass({ dbPath: bench.db.path, locations: [location] }, stop.signal);
  const messages: string[] = [];
  const report = ({ stage, progress }: DjSyncProgress) => messages.push(`${stage} ${progress}`);
  expect(await pass.open(location).fullSync(report)).toMatchObject({ cuePointsImported: 1, errors: [] });
  expect(messages.at(-1)).toBe('complete 100');
  // Pos is given in seconds and stored in milliseconds, so 1 becomes 1000.
  expect(bench.db.query('SELECT positionMs FROM dj_cue_points')).toEqual([{ positionMs: 1000 }]);

  const again = pass.open(location).fullSync();
  stop.abort(new StoppedError());
  await expect(again).rejects.toThrow(StoppedError);
  // The signal stays aborted, so a pass cannot be used again after a stop.
  await expect(pass.open(location).fullSync()).rejects.toThrow(StoppedError);
  await pass.end();
});
