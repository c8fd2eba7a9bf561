/*
 * Follows thirty files through the application: their folder is added and scanned, then every
 * track is deleted, listed and restored. The files lie below a user folder of their own, which is
 * removed after the application has stopped. The second test needs the tracks that the first one
 * had scanned. Results are checked both on the page and on disk.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application } from './application';
import { makeUserFolder, removeFolder } from './folders';
import { userOf } from './user';

const home = makeUserFolder();
const folder = join(home, 'Music', 'Crates');
const songs = Array.from({ length: 30 }, (_, number) => join(folder, `song ${number + 1}.mp3`));
let application: Application;
let page: Page;

beforeAll(async () => {
  mkdirSync(folder, { recursive: true });
  // Each file holds its own path, so no two are alike and a restored one can be told from a newer
  // one in its place.
  for (const song of songs) writeFileSync(song, `the ${song}`);
  application = await Application.start({ home });
  page = await application.signUp();
  await page.setViewport({ width: 1440, height: 900 });
  await reads('Add your music folders');
  await application.ask('startup:setup-complete');
  await application.prepared();
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

const { open, press, reads } = userOf(() => page);
const choose = (name: string) => page.locator(`[role=dialog] button ::-p-text(${name})`).click();

test('a folder that another screen asks for is chosen once, scanned, and listed with its tracks', async () => {
  await open('/music/manage-folders?autoAdd=true');
  await reads('Select Folders');
  await page.keyboard.type(folder);
  await press('Select');
  await reads(folder);
  // The folder is listed before its scan is finished, hence the polling.
  await expect.poll(async () => (await application.ask('track:getCount')).scanned).toBe(30);
  await page.reload();
  await expect
    .poll(() => page.$$eval('tbody td', ([, path, count]) => [path?.textContent, count?.textContent]))
    .toEqual([folder, '30']);
});

test('every deleted file can be reached, and comes back unless the user leaves it for another in its place', async () => {
  for (const { id } of await application.ask('track:getAll', {}))
    await application.ask('track:soft-delete', { trackId: id, deletionSource: 'my_music' });
  await open('/music/deleted-files');
  // With 25 rows to a page, 30 files give 1-25 and then 26-30.
  await reads('Showing 1-25 of 30 files');
  await press('Go to page 2');
  await reads('Showing 26-30 of 30 files');
  await open('/music/deleted-files?source=duplicates&pageSize=50');
  await reads('No deleted tracks match your search criteria.');

  // These are song 3 and song 4. New files in their old places make the restoring ask about
  // exactly two conflicts.
  const [overwritten, skipped] = [songs[2], songs[3]] as [string, string];
  for (const song of [overwritten, skipped]) writeFileSync(song, 'newer');
  // Sorted by path, song 3 comes before song 4, in the order in which the answers below are given.
  await open('/music/deleted-files?pageSize=50&sortBy=originalPath&sortOrder=asc');
  await reads('Showing 1-30 of 30 files');
  await page.locator('::-p-text(Restore All)').click();
  await choose('Restore All');
  await reads('File 1 of 2');
  await choose('Overwrite');
  await reads('File 2 of 2');
  await choose('Skip this file');
  // Of 30 files one was skipped, so 29 come back and the skipped one stays in the list.
  await reads('Successfully restored 29 file');

  expect(readFileSync(overwritten, 'utf8')).toBe(`the ${overwritten}`);
  expect(readFileSync(skipped, 'utf8')).toBe('newer');
  expect(songs.filter((song) => !existsSync(song))).toEqual([]);
  await reads('Showing 1-1 of 1 files');
});
