/*
 * Walks through the duplicates page in a browser with two pairs of files, and compares the cards
 * on screen with the files on disk. The steps build on each other: each starts from the cards and
 * files that the last one left.
 */
import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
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
  const versions = { clean: 'Copper (Clean)', dirty: 'Copper (Dirty)' };
  for (const [version, title] of Object.entries(versions))
    for (const copy of [1, 2])
      await makeSampleAudio(join(music, `${version} ${copy}.mp3`), { tags: { artist: 'Odell & Finch', title } });
  makeLibrary(home, music);
  ({ application, page } = await openLibrary(home));
  await page.locator('nav a[href="/music/duplicates"]').click();
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

/**
 * The page is passed as a function because it does not exist until `beforeAll` has run.
 */
const { press } = userOf(() => page);
const click = (text: string) => page.locator(`::-p-text(${text})`).click();

/** The files of each card. */
async function shows(...expected: string[][]): Promise<void> {
  // One list for each card, with the file names alone, without their folders.
  const cards = () =>
    page.$$eval('article', (list) =>
      list.map((card) => [...card.querySelectorAll('.path')].map((path) => path.textContent.split('/').at(-1))),
    );
  // Asks again until the cards match, as the page changes some time after a click. Called without
  // arguments, `shows` waits until there are no cards.
  await expect.poll(cards).toEqual(expected);
}

test('a kept file costs only those that its card shows, and hidden duplicates come back', async () => {
  await page.locator('button ::-p-text(Find Duplicates)').click();
  // All four files start on one card, as the versions differ only in the title's ending. Listing
  // them by version splits the card into two pairs.
  await shows(['clean 1.mp3', 'clean 2.mp3', 'dirty 1.mp3', 'dirty 2.mp3']);

  await click('List Together');
  await shows(['clean 1.mp3', 'clean 2.mp3'], ['dirty 1.mp3', 'dirty 2.mp3']);
  await press('Keep this file, delete others');
  await shows(['dirty 1.mp3', 'dirty 2.mp3']);
  await page.locator('::-p-text(Kept file and deleted 1 duplicate)').wait();
  // Only `clean 2.mp3` is gone. The dirty versions were on the same card before the split, and
  // must not be deleted with it.
  expect(readdirSync(music)).toEqual(['clean 1.mp3', 'dirty 1.mp3', 'dirty 2.mp3']);

  await press('Hide this duplicate');
  await shows();
  await click('Hidden (1)');
  await press('Unhide this duplicate');
  // This is the list of hidden cards, which is empty once its only card is unhidden. The card is
  // back under review.
  await shows();
  await click('Review (1)');
  await shows(['dirty 1.mp3', 'dirty 2.mp3']);
  await press('Delete this file');
  await click('Deleted Tracks (2)');
  await page.locator('::-p-text(Showing 1-2 of 2 files)').wait();
  // Two files are deleted by now: `clean 2.mp3` with the first card, and `dirty 1.mp3` with this
  // one.
  expect(readdirSync(music)).toEqual(['clean 1.mp3', 'dirty 2.mp3']);
});
