/*
 * Queues one new title for each of eight copies of a sample song, then starts process after
 * process on the same folder until one of them reports that it has finished. After every life that
 * was cut short, the end of each song must still be as it was. When the work is done, all titles
 * must have arrived and nothing else may lie beside the songs.
 */
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { lastWordOf } from '../../tests/cut-off';
import { makeSampleAudio } from '../../tests/sample-audio';
import { openTestDatabase } from '../database/testing';
import { extractMetadata } from '../library/tags/read-tags';
import { openTestTagEditing } from './testing';

const PROGRAM = `${import.meta.dirname}/interrupted.test-program.ts`;
const SONGS = 8;
const folder = mkdtempSync(join(tmpdir(), 'harbenlow-writes-'));
const songs = join(folder, 'songs');
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** Lets a process write until the given step of its life. */
const writeUntil = async (step: number) => (await lastWordOf(PROGRAM, folder, String(step))) !== undefined;

it('brings all changes into the files, however often the application is cut off', async () => {
  mkdirSync(songs);
  await makeSampleAudio(join(folder, 'song.mp3'), { tags: { title: 'Old' } });
  const db = openTestDatabase(folder);
  db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [songs]);
  const { tracks, services } = openTestTagEditing(db);
  const edits = Array.from({ length: SONGS }, (_, index) => {
    const path = join(songs, `${index}.mp3`);
    copyFileSync(join(folder, 'song.mp3'), path);
    return { trackId: tracks.addTrack(path, 1)?.id ?? 0, plan: () => ({ values: { title: `New ${index}` } }) };
  });
  await services.editor.edit(edits, { source: 'text_tools' });
  // The edits are only logged so far. From here on the started processes work with the database.
  db.destroy();

  const sound = readFileSync(join(folder, 'song.mp3')).subarray(-5000);
  // Compares the last 5000 bytes only, since the title is meant to change while the sound must
  // not.
  const isWhole = (name: string) => readFileSync(join(songs, name)).subarray(-5000).equals(sound);
  let lives = 0;
  // Each gets some files further than the one before, and ends at another moment of its last one.
  while (!(await writeUntil(2 + lives * 4))) {
    lives += 1;
    // A write that was cut off may leave a hidden copy behind, which is no song. The count after
    // the loop includes hidden names, so by then such copies must be gone.
    const names = readdirSync(songs).filter((name) => !name.startsWith('.'));
    expect(names.filter(isWhole)).toHaveLength(SONGS);
  }

  // Without this the test would also pass if the first process had simply run through.
  expect(lives).toBeGreaterThan(2);
  expect(readdirSync(songs)).toHaveLength(SONGS);
  const log = { debug() {}, warn() {} };
  for (let index = 0; index < SONGS; index += 1) {
    const { tags } = await extractMetadata(join(songs, `${index}.mp3`), log);
    expect(tags.title).toBe(`New ${index}`);
  }
});
