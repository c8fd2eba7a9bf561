/*
 * Works with the list of tracks as a user does: searching, sorting, playing and deleting. Three
 * songs and a Serato crate are made before the application starts, and the tests then share that
 * one library. Their order matters: the sorting chosen in the second test shows in the later
 * lists, and each deletion shortens the list for the next test.
 */
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SeratoCrateWriter } from '../main/dj/serato/crate-writer';
import { seratoDatabasePath, seratoSubcratesPath } from '../main/dj/serato/serato-folders';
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
  // Each file has its part: the first is long enough to keep playing and alone has a tempo, the
  // second has neither, and the third is in a format that the player refuses.
  await Promise.all([
    makeSampleAudio(join(music, 'one.mp3'), { seconds: 30, tags: { title: 'Track 10', artist: 'Ada', TBPM: 128 } }),
    makeSampleAudio(join(music, 'two.mp3'), { tags: { title: 'Track 9', artist: 'Cleo' } }),
    makeSampleAudio(join(music, 'lossless.m4a'), { tags: { title: 'Waves' }, output: ['-c:a', 'alac'] }),
  ]);
  mkdirSync(dirname(seratoDatabasePath(home)));
  writeFileSync(seratoDatabasePath(home), '');
  // The crate holds Track 10 and must exist for the last test, which damages it.
  await new SeratoCrateWriter(home).createCrate('House', [join(music, 'one.mp3')]);
  makeLibrary(home, music);
  ({ application, page } = await openLibrary(home));
  await page.locator('nav a[href="/music/my-music"]').click();
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

/**
 * The title is in the third cell: index 2 here, but `td[3]` in the XPath used below, which counts
 * from one.
 */
const titles = () => page.$$eval('tbody tr', (rows) => rows.map((row) => row.children[2]?.textContent));

/**
 * Compares the whole list including its order, and polls because the page updates after the
 * action.
 */
async function shows(...expected: string[]): Promise<void> {
  await expect.poll(titles).toEqual(expected);
}

const { press, inRow } = userOf(() => page);
const choose = (item: string) => page.locator(`[role=menu] ::-p-text(${item})`).click();

test('a search and a filter leave the tracks that they name', async () => {
  await shows('Waves', 'Track 10', 'Track 9');
  // Both words must match, though in different places: "Crates" is the folder of all three songs,
  // "Ada" the artist of Track 10 alone.
  await page.locator('::-p-aria([name="Search tracks"][role="textbox"])').fill('crates ada');
  await shows('Track 10');
  await page.locator('::-p-aria([name="Search tracks"][role="textbox"])').fill('crates of nobody');
  await page.locator('::-p-text(No tracks found.)').wait();
  await press('Clear the search');
  // Leaves the tracks that have no tempo; only Track 10 was given one, 128.
  await page.locator('fieldset ::-p-text(BPM)').click();
  await shows('Waves', 'Track 9');
  await press('Clear Filter');
  await shows('Waves', 'Track 10', 'Track 9');
});

test('the order and the columns that the user chose are there again when the window is loaded anew', async () => {
  await page.locator('th[data-column="title"] .label').click();
  // Numbers in titles count by their value. Compared character by character, Track 10 would come
  // before Track 9.
  await shows('Track 9', 'Track 10', 'Waves');
  await page.locator('th[data-column="album"]').click({ button: 'right' });
  await choose('Hide Column');
  await page.reload();
  await shows('Track 9', 'Track 10', 'Waves');
  // `$` looks once without waiting, so the rows have to be there before it.
  expect(await page.$('th[data-column="album"]')).toBeNull();
});

test('a track plays on while the user goes elsewhere, and the user is told why another one does not', async () => {
  await inRow('Track 10', 'button[@aria-label="Play"]').click();
  await page.locator('nav a[href="/music/manage-folders"]').click();
  // Matches a position from one to nine seconds, such as `0:03 / 0:30`, so the song is moving
  // while another screen is open.
  await page.waitForFunction(() => /0:0[1-9] \/ 0:30/.test(document.body.textContent));
  await page.locator('nav a[href="/music/my-music"]').click();
  await inRow('Waves', 'button[@aria-label="Play"]').click();
  await page.locator('::-p-text(Harbenlow cannot play this kind of file: Waves)').wait();
  // The library still knows the old path, so playing the track finds no file. The name is put back
  // at the end, because the next test deletes this file.
  renameSync(join(music, 'two.mp3'), join(music, 'elsewhere'));
  await inRow('Track 9', 'td[3]').click();
  await page.keyboard.press('Enter');
  await page.locator('::-p-text(This file could not be opened: Track 9)').wait();
  renameSync(join(music, 'elsewhere'), join(music, 'two.mp3'));
});

test('a deleted track leaves the list and is counted among the deleted ones', async () => {
  await inRow('Track 9', 'td[3]').click({ button: 'right' });
  await choose('Delete File');
  await press('Confirm');
  await shows('Track 10', 'Waves');
  await page.locator('::-p-text(Deleted Tracks (1))').wait();
});

test('a track in a crate that cannot be changed is deleted only when the user knows of it', async () => {
  // A crate file with this content cannot be read, so the track cannot be taken out of it.
  writeFileSync(join(seratoSubcratesPath(home), 'House.crate'), 'damaged');
  await inRow('Track 10', 'td[3]').click({ button: 'right' });
  await choose('Delete File');
  await page.locator('::-p-text(The track will be removed from all crates.)').wait();
  await press('Confirm & Delete');
  await page.locator('::-p-text(House: The file is damaged)').wait();
  // The first confirmation must not have removed the track; only the second one does.
  await shows('Track 10', 'Waves');
  await press('Delete Anyway');
  await shows('Waves');
});
