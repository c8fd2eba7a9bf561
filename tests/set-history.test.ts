/*
 * Fills a library with seven played sets and walks through the set history as a user would: naming
 * a set, following songs and charts, and dismissing a forgotten song. The plays are written
 * straight into the database and turned into sets before the application opens. The tests build on
 * each other: the first one's name, its mark as a preparation and its choice of filter are what
 * the later ones find.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { refreshMaterializedSets } from '../main/set-history/materialize-sets';
import type { Application } from './application';
import { makeUserFolder, removeFolder } from './folders';
import { makeLibrary, openLibrary } from './music-library';
import { makeSampleAudio } from './sample-audio';
import { userOf } from './user';

const DAY_MS = 86_400_000;
const PLAY_SEC = 240;
const SONGS = ['Copper', 'Harbour', 'Lantern', 'Meadow', 'Old Flame'];

const home = makeUserFolder();
const music = join(home, 'Crates');
let application: Application;
let page: Page;

beforeAll(async () => {
  mkdirSync(music);
  for (const title of SONGS)
    await makeSampleAudio(join(music, `${title}.mp3`), { tags: { artist: 'Odell & Finch', title, genre: 'House' } });
  makeLibrary(home, music, (library) => {
    library.run("INSERT INTO dj_apps (id, slug, name) VALUES (1, 'serato', 'Serato')");
    // Track numbers follow the order of `SONGS` from 1, so "Copper" is 1 and "Old Flame" is 5. The
    // lists of songs given to `play` rely on this.
    SONGS.forEach((title, index) => {
      const tags = JSON.stringify({ artist: ['Odell & Finch'], title, genre: ['House'] });
      const path = join(music, `${title}.mp3`);
      library.run('INSERT INTO tracks (id, filePath, isVideo, folderId, tags) VALUES (?, ?, 0, 1, ?)', [
        index + 1,
        path,
        tags,
      ]);
    });
    /** A set of these songs, one after the other. */
    const play = (session: number, daysAgo: number, songs: number[]) =>
      songs.forEach((song, place) => {
        // Each song begins when the one before ends: the third, at place 2, starts 480 seconds
        // after the first. The times count from now, so the sets keep their age whenever the test
        // runs.
        const at = new Date(Date.now() - daysAgo * DAY_MS + place * PLAY_SEC * 1000);
        const end = new Date(at.getTime() + PLAY_SEC * 1000);
        library.run(
          `INSERT INTO dj_play_history (djAppId, trackId, originalFilePath, playedAt, playEndedAt, playDurationSec, bpmAtPlay, sessionId)
         VALUES (1, ?, '', ?, ?, ?, 124, ?)`,
          [song, at, end, PLAY_SEC, session],
        );
      });
    // Six sets, 301 to 306 days old, all open with "Old Flame". The seventh is three days old,
    // opens with "Copper" and leaves "Old Flame" out.
    for (const session of [1, 2, 3, 4, 5, 6]) play(session, 300 + session, [5, 1, 2, 3, 4]);
    play(7, 3, [1, 2, 3, 4]);
    // This has to follow the last play, or the sets made from the plays would lack some.
    refreshMaterializedSets(library.handle);
  });

  ({ application, page } = await openLibrary(home));
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

const openHistory = () => page.locator('nav a[href="/music/set-history"]').click();
const { press } = userOf(() => page);
/**
 * Only looks inside `main`, so that the same words in the navigation do not count.
 */
const reads = (text: string) => page.locator(`main ::-p-text(${text})`).wait();
/** The text of a card, by its heading. */
const card = (title: string) =>
  page.$$eval(
    'main section',
    (cards, name) => cards.find((one) => one.textContent.startsWith(name))?.textContent,
    title,
  );

test('a set that is named and declared a preparation counts as one from then on', async () => {
  await openHistory();
  await reads('Showing 1–5 of 7');
  await page.locator('main section tbody tr').click();
  await press('Rename this set');
  await page.locator('::-p-aria([name="Set name"][role="textbox"])').fill('Rehearsal');
  await press('Save');
  await page.locator('h1 ::-p-text(Rehearsal)').wait();
  await press('Prep');
  await reads('Reset to auto');

  await openHistory();
  // The marked set has left the list, so six of seven remain. Under "Prep" it is the only one, and
  // its opener therefore counts once and makes up 100%.
  await reads('Showing 1–5 of 6');
  await press('Prep');
  await expect.poll(() => card('Common openers')).toContain('1× · 100%');
});

test('a song of a set leads to all its plays, and each of them to its set', async () => {
  await openHistory();
  // The first row is the renamed set because the "Prep" filter from the test before is still on.
  await page.locator('main section tbody tr').click();
  await page.locator('h1 ::-p-text(Rehearsal)').wait();
  await page.locator('::-p-xpath(//tr[contains(., "Copper")])').click();
  await page.locator('h1 ::-p-text(Copper)').wait();
  // "Copper" was played in all seven sets. The first link is taken, which belongs to the latest
  // play and so leads back to "Rehearsal".
  await page.locator('main tbody a').click();
  await page.locator('h1 ::-p-text(Rehearsal)').wait();
});

test('a part of a chart leads to its tracks', async () => {
  await openHistory();
  await page.locator('main section a[href*="filter=byGenre"]').click();
  await reads('Genre: House');
  await expect.poll(() => page.$$eval('main tbody tr', (rows) => rows.length)).toBe(SONGS.length);
});

test('a forgotten song stays away once it is dismissed', async () => {
  await openHistory();
  // Among gigs only the old sets are left, since the one recent set is now a preparation. That
  // makes all five songs forgotten, not just "Old Flame", so this depends on the first test.
  await press('Gig');
  await page.locator('main a[href="/music/set-history/forgotten"]').click();
  // A function, so that each poll reads the table afresh.
  const songs = () => page.$$eval('main tbody td:first-child', (cells) => cells.map(({ textContent }) => textContent));
  await expect.poll(songs).toHaveLength(SONGS.length);
  await page.locator('::-p-xpath(//tr[contains(., "Old Flame")]//button[@title="Dismiss permanently"])').click();
  await press('Dismiss');
  await expect.poll(songs).toHaveLength(SONGS.length - 1);
  expect(await songs()).not.toContainEqual(expect.stringContaining('Old Flame'));
});
