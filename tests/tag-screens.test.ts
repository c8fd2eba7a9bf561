/*
 * Changes titles and genres through two screens of the application and then reads the music files
 * themselves to see what was written. Three songs in three formats serve both tests, and the
 * second expects the title that the first one left. Writing to the files can end later than the
 * message on the page, so the files are polled and not read once.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { parseFile } from 'music-metadata';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Application } from './application';
import { makeUserFolder, removeFolder } from './folders';
import { makeLibrary, openLibrary } from './music-library';
import { makeSampleAudio } from './sample-audio';
import { userOf } from './user';

const home = makeUserFolder();
const music = join(home, 'Crates');
let application: Application;
let page: Page;

beforeAll(async () => {
  mkdirSync(music);
  // Two spellings of one genre, and a year where a genre should be, give the genre screen
  // something to join and something to remove. The three formats show that writing works for each.
  await Promise.all([
    makeSampleAudio(join(music, 'one.mp3'), { tags: { title: 'Waves (featuring Ada)', genre: 'Deep House' } }),
    makeSampleAudio(join(music, 'two.flac'), { tags: { title: 'Tides (featuring Cleo)', genre: 'deep-house' } }),
    makeSampleAudio(join(music, 'three.m4a'), { tags: { title: 'Shore', genre: '1999' } }),
  ]);
  makeLibrary(home, music);
  ({ application, page } = await openLibrary(home));
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

const { open, reads } = userOf(() => page);
/**
 * Single quotes surround the name in the XPath, so a name may hold double quotes, as `Consolidate
 * to "Deep House"` does, but no single ones.
 */
const press = (name: string) => page.locator(`::-p-xpath(//main//button[contains(., '${name}')])`).click();
const type = (name: string, text: string) => page.locator(`::-p-aria([name="${name}"][role="textbox"])`).fill(text);

async function tagsOf(...files: string[]) {
  const read = await Promise.all(files.map((file) => parseFile(join(music, file))));
  // Several genres become one text with commas, and a file without a genre gives `undefined`.
  return read.map(({ common: { title, genre } }) => [title, genre?.join()]);
}

test('a text tool changes what is selected of its preview, in the library and in the files', async () => {
  await open('/music/text-tools');
  // Written in capitals to show that the search ignores case: it still finds both titles with
  // "featuring".
  await type('Find', 'FEATURING');
  await type('Replace with', 'feat.');
  await press('Preview Changes');
  await reads('2 matches');
  // Both matches start out selected. This click takes the second one out, which leaves the "1
  // Change" of the button.
  await page.locator('::-p-xpath(//tbody/tr[contains(., "two.flac")]//input)').click();
  await press('Apply 1 Change');
  await reads('Updating 1 tag');
  await expect
    .poll(() => tagsOf('one.mp3', 'two.flac'))
    .toEqual([
      ['Waves (feat. Ada)', 'Deep House'],
      ['Tides (featuring Cleo)', 'deep-house'],
    ]);
  await page.locator('nav a[href="/music/my-music"]').click();
  await reads('Waves (feat. Ada)');
});

test('spellings of a genre become one, and genres that are none go, on all tracks', async () => {
  await open('/music/genres');
  await reads('1 groups of similar genres found');
  await press('Expand');
  await press('Consolidate to "Deep House"');
  await reads('Consolidated 2 variations');
  await press('Remove All');
  // The question opens in a dialog outside `main`, where `press` does not look.
  await page.locator('[role=dialog] ::-p-text(Remove All)').click();
  await reads('Removed all 1 invalid genres');
  await expect
    .poll(() => tagsOf('one.mp3', 'two.flac', 'three.m4a'))
    .toEqual([
      ['Waves (feat. Ada)', 'Deep House'],
      ['Tides (featuring Cleo)', 'Deep House'],
      ['Shore', undefined],
    ]);
  // Nothing may be left waiting or failed once the files are right.
  expect(await application.ask('metadata-queue:status')).toMatchObject({ pendingChanges: 0, failedChanges: 0 });
});
