/*
 * Has the download program die at its various steps, each time in a home of its own, and then
 * reads what is left on disk and in the database. Whatever the moment, a visible song must be
 * whole and a track must have its file.
 */
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { cutOffAnywhere } from '../../../tests/cut-off';
import { makeFolderOnOtherDevice, makeUserFolder } from '../../../tests/folders';
import { makeSampleAudio } from '../../../tests/sample-audio';
import { DataSource } from '../../database/data-source';

const PROGRAM = `${import.meta.dirname}/interrupted.test-program.ts`;
/**
 * Includes folders on the other device, which removing a home would leave behind, as it holds only
 * a link to them.
 */
const folders: string[] = [];
let song: string;

beforeAll(async () => {
  song = join(makeFolder(), 'song.mp3');
  await makeSampleAudio(song, { tags: { artist: 'Band', title: 'Song' } });
});
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true });
});

function makeFolder(): string {
  const folder = makeUserFolder();
  folders.push(folder);
  return folder;
}

function makeHome(isAcrossDevices: boolean): string {
  const home = makeFolder();
  copyFileSync(song, join(home, 'on the site.mp3'));
  const otherDevice = isAcrossDevices && makeFolderOnOtherDevice();
  if (otherDevice) folders.push(otherDevice);
  // Through the link, "Music" lies on another file system, where a rename cannot move the song and
  // its bytes must be copied.
  if (otherDevice) symlinkSync(otherDevice, join(home, 'Music'));
  else mkdirSync(join(home, 'Music'));
  return home;
}

test.each([false, true])(
  'a download, cut off at any moment, leaves no half song (across devices: %s)',
  async (isAcross) => {
    const { homes } = await cutOffAnywhere(PROGRAM, () => makeHome(isAcross));
    for (const home of homes) {
      // Names with this prefix may be unfinished, so they are passed over.
      const names = readdirSync(join(home, 'Music')).filter((name) => !name.startsWith('.harbenlow-'));
      for (const name of names) expect(readFileSync(join(home, 'Music', name))).toEqual(readFileSync(song));
      const db = new DataSource(join(home, 'harbenlow.db'));
      db.open();
      const tracks = db.query<{ filePath: string }>('SELECT filePath FROM tracks');
      // A song without a track is allowed, but not a track without its song.
      expect(tracks.filter(({ filePath }) => !existsSync(filePath))).toEqual([]);
      db.destroy();
    }
  },
);
