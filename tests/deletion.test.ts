/*
 * Kills the application in the middle of many deletions, starts it again on the same home, and
 * checks that no song is lost: each is either still in the library or can be restored with its own
 * content.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application } from './application';
import { makeUserFolder, removeFolder } from './folders';
import { makeLibrary } from './music-library';

const home = makeUserFolder();
/**
 * The 40 file names repeat across the 7 folders, as with songs 0 and 40, which are `0/0.mp3` and
 * `5/0.mp3`. No path repeats, since that would take 280 songs.
 */
const songs = Array.from({ length: 200 }, (_, number) => join(home, 'Crates', `${number % 7}`, `${number % 40}.mp3`));
let application: Application;

beforeAll(() => {
  makeLibrary(home, join(home, 'Crates'));
  for (const song of songs) {
    mkdirSync(join(song, '..'), { recursive: true });
    // The content names the path, so a song that is restored to another's place is noticed at the
    // end.
    writeFileSync(song, `the song ${song}`);
  }
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

test('an application that is killed while it deletes songs has them all after its next start', async () => {
  application = await Application.start({ home });
  await application.signUp();
  await application.logged('Startup pipeline complete');
  const tracks = await application.ask('track:getAll', {});
  expect(tracks.map(({ filePath }) => filePath).sort()).toEqual([...songs].sort());

  const deletions = tracks.map(({ id }) =>
    application.ask('track:soft-delete', { trackId: id, deletionSource: 'my_music' }),
  );
  // Gathered before the kill, so that requests which fail by it do not become unhandled
  // rejections.
  const answers = Promise.allSettled(deletions);
  await application.logged('Successfully soft deleted track 60 ');
  application.process.kill('SIGKILL');
  await Promise.all([application.ended, answers]);

  application = await Application.start({ home });
  await application.logged('Startup pipeline complete');
  const { items, total } = await application.ask('deleted-files:get-all', { limit: 500 });
  const alive = await application.ask('track:getAll', {});
  // Makes sure that the kill came after real work; otherwise the sums below would prove little.
  expect(total).toBeGreaterThan(50);
  expect(alive.length + total).toBe(songs.length);
  expect(alive.filter(({ isMissing }) => isMissing)).toEqual([]);

  const restored = await application.ask('track:restore-deleted', { deletedFileIds: items.map(({ id }) => id) });
  expect(restored).toEqual({ successCount: total, failedIds: [], conflicts: [], errors: [] });
  for (const song of songs) expect(readFileSync(song, 'utf8')).toBe(`the song ${song}`);
  expect(await application.ask('track:getAll', {})).toHaveLength(songs.length);
});
