/*
 * Follows one imported list file through matching, choosing files, a restart, reordering and
 * export to a crate, and then through the questions asked before changes are lost. The setup
 * writes five tagged songs and an M3U8 list of four entries that match them exactly, wrongly spelt
 * or not at all. The second test continues where the first ends, with the export dialog still open
 * and the list just exported. It also ends the application itself, by closing the window.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { ElementHandle, Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SeratoCrateReader } from '../main/dj/serato/crate-reader';
import type { Application } from './application';
import { makeUserFolder, removeFolder } from './folders';
import { makeLibrary, makeSeratoLibrary, openLibrary, reopenLibrary } from './music-library';
import { makeSampleAudio } from './sample-audio';
import { userOf } from './user';

const home = makeUserFolder();
const music = join(home, 'Crates');
const list = join(home, 'friday.m3u8');
let application: Application;
let page: Page;

/**
 * Harbour has two versions. The tags of "ferry live.mp3" share neither artist nor title with Night
 * Ferry, so the user has to search for that file by hand.
 */
const FILES = {
  'harbour.mp3': ['Blue Canal', 'Harbour'],
  'harbour extended.mp3': ['Blue Canal', 'Harbour (Extended Mix)'],
  'ferry.mp3': ['Mara Lind', 'Night Ferry'],
  'ferry live.mp3': ['Somebody Else', 'Across at Night'],
  'tides.mp3': ['Otto Vale', 'Glass Tides'],
};

beforeAll(async () => {
  mkdirSync(music);
  await Promise.all(
    Object.entries(FILES).map(([name, [artist = '', title = '']]) =>
      makeSampleAudio(join(music, name), { tags: { artist, title } }),
    ),
  );
  makeSeratoLibrary(home);
  // The second song has no file and the third is misspelt. The paths written next to them do not
  // exist in this home, so the songs have to be found by their text.
  const songs = ['Mara Lind - Night Ferry', 'Nobody - Not Here', 'Blue Canal - Harbur', 'Otto Vale - Glass Tides'];
  writeFileSync(
    list,
    ['#EXTM3U', ...songs.flatMap((song) => [`#EXTINF:200,${song}`, `C:\\Music\\${song}.mp3`])].join('\n'),
  );
  makeLibrary(home, music);
  ({ application, page } = await openLibrary(home));
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

const { press, reads, inRow } = userOf(() => page);
/** In the list of files under an open song. */
const tick = (file: string) => page.locator(`::-p-xpath(//tbody//tbody/tr[contains(., "${file}")]//input)`).click();
/**
 * Reads the titles in the order shown: from each place cell up to its row, then the fourth cell of
 * that row.
 */
const songs = () =>
  page.$$eval('.place', (places) => places.map((place) => place.closest('tr')?.children[3]?.textContent));

async function importList(): Promise<void> {
  await page.locator('nav a[href="/playlists/import-file"]').click();
  const chooser = (await page.waitForSelector('input[type=file]')) as ElementHandle<HTMLInputElement>;
  await chooser.uploadFile(list);
  // Row 3 is the misspelt "Harbur"; with its title put right, both versions of Harbour match.
  await page.locator('[aria-label="Title of row 3"]').fill('Harbour');
  await press('Import Playlist');
}

test('a list becomes a crate of the files that the user chose, also when it is imported again after a restart', async () => {
  await importList();
  // Counts files, not songs: one for Night Ferry, two for Harbour and one for Glass Tides make 4.
  // The song without a file is the 1 for the wishlist.
  await press('Export (4)');
  await press('Cancel');
  await reads('Add to Wishlist (1)');

  // Another file for the first song, and one version less of the third.
  await inRow('Night Ferry', 'button[@aria-expanded]').click();
  await tick('ferry.mp3');
  // Finds the file by its title tag, "Across at Night"; its file name does not contain this word.
  await page.locator('input[placeholder="Search library manually..."]').fill('across');
  await tick('ferry live.mp3');
  await inRow('Night Ferry', 'button[@aria-expanded]').click();
  await inRow('Harbour', 'button[@aria-expanded]').click();
  await tick('harbour extended.mp3');
  // Night Ferry swapped one file for another and Harbour lost one of two, so 4 becomes 3.
  await press('Export (3)');
  await press('Cancel');

  // The choices have to outlive the process: the same list is imported from scratch, and 4 would
  // mean that they were forgotten.
  await application.stop();
  ({ application, page } = await reopenLibrary(home));
  await importList();
  await reads('Export (3)');

  // The last song first.
  await page.locator('th[data-column="title"] .label').click();
  // Sorted by title for now; the list itself still begins with Night Ferry and ends with Glass
  // Tides.
  await expect.poll(songs).toEqual(['Glass Tides', 'Harbour', 'Night Ferry', 'Not Here']);
  await inRow('Glass Tides', 'td').click({ button: 'right' });
  await page.locator('input[inputmode="numeric"]').fill('1');
  await page.keyboard.press('Enter');
  // The move applies to the order of the list, not to the sorted view: Glass Tides goes first and
  // the others keep the order they had in the file.
  await expect.poll(songs).toEqual(['Glass Tides', 'Night Ferry', 'Not Here', 'Harbour']);

  await page.waitForSelector('[role=presentation]', { hidden: true });
  await press('Edit playlist details');
  // Three clicks select the whole name, so that typing replaces it.
  await page.locator('[role=dialog] input').click({ count: 3 });
  await page.keyboard.type('Friday');
  await press('Save');
  await page.waitForSelector('[role=dialog]', { hidden: true });
  await press('Export (3)');
  await press('Export (1 targets)');
  await reads('Done');
  const crates = await new SeratoCrateReader(home).readAllCrates();
  const friday = crates.find(({ name }) => name === 'Friday');
  // Not Here has no file and leaves no gap. The other three follow the new order, each with the
  // file that was chosen.
  expect(friday?.trackPaths.map((path) => basename(path))).toEqual(['tides.mp3', 'ferry live.mp3', 'harbour.mp3']);
});

test('a list that was changed since it was exported is not closed with the window or signed out of without a question', async () => {
  // The request may fail when the application ends before it answers; that must not fail the test.
  const close = () => application.ask('window:close').catch(() => undefined);
  await press('Done');
  await page.waitForSelector('[role=dialog]', { hidden: true });
  // This is the change after the export. Without it there would be nothing to ask about.
  await inRow('Not Here', 'td[last()]//button').click();
  await press('open profile');
  await press('Logout');
  await reads('Navigate Away?');
  // The first button stays and the last one leaves, so both questions are first declined and the
  // application has to go on working.
  await page.locator('[role=dialog] button:first-of-type').click();
  await page.waitForSelector('[role=dialog]', { hidden: true });
  await close();
  await reads('Close Harbenlow?');
  await page.locator('[role=dialog] button:first-of-type').click();
  await page.waitForSelector('[role=dialog]', { hidden: true });
  await close();
  // The window may be gone before it can confirm the click.
  await Promise.race([page.locator('[role=dialog] button:last-of-type').click(), application.ended]);
  expect(await application.ended).toBe(0);
});
