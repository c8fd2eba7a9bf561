/*
 * Drives the wishlist in a running application against a pool site of the test's own, from the
 * search to the downloaded files and on to an expired session. The tests share one home, pool and
 * page and depend on their order: the first looks at the page as sign-in left it, and the third
 * counts a wish that the second left behind.
 */
import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, newHome } from './application';
import { removeFolder } from './folders';
import { makeLibrary } from './music-library';
import { PoolSite } from './pool-site/pool-site';
import { PoolWindow } from './pool-site/sign-in';
import { userOf } from './user';

const slug = 'direct-music-service';
const home = newHome();
const music = join(home, 'Music');
const clean = join(music, 'Clean');
let pool: PoolSite;
let application: Application;
let page: Page;

beforeAll(async () => {
  mkdirSync(clean, { recursive: true });
  makeLibrary(home, music);
  pool = await PoolSite.start();
  const window = await PoolWindow.of(pool, slug);
  ({ application, page } = await window.openLibrary(home));
  await page.setViewport({ width: 1440, height: 900 });
});
afterAll(async () => {
  await application.stop();
  await pool.stop();
  await removeFolder(home);
});

/**
 * Runs before beforeAll has set the page, so userOf gets a function that looks it up at each use.
 */
const { open, pressText: press, reads } = userOf(() => page);
const wish = (artist: string, title: string) => ({ artist, title });

test('new users begin where they connect their pools', async () => {
  expect(new URL(page.url()).pathname).toBe('/dj-pools');
  await reads('Your DJ pool is connected');
});

test('what the pools have of the wishes comes into the library, and only that', async () => {
  const condition = { lyricsVersion: 'clean' } as const;
  // Clean versions are sent to this folder, which is why the test looks for the files there.
  await application.ask('dj:pools:set-routing-rules', { rules: [{ condition, destinationPath: clean }] });
  await application.ask('wishlist:add', [
    ...[1, 2, 3].map((number) => wish('Metro Echo', `Night Line ${number}`)),
    wish('Somebody Else', 'Seven Bridges'),
    wish('Nobody', 'Nowhere'),
  ]);
  await open('/music/wishlist');
  await reads('Available 3');
  await reads('Partial match 1');
  await reads('No Results 1');

  // The box in the table's head picks all five wishes; after the search, the three available ones
  // stay selected.
  await page.locator('thead input[type="checkbox"]').click();
  await press('Download (5)');
  await reads('Ready — 3 of 5 selected');
  await press('Download 3 selected');
  await reads('Done — 3 of 3 downloaded');
  // The folder's whole list is compared, so one file too many fails as well. It is sorted because
  // readdir promises no order.
  expect(readdirSync(clean).sort()).toEqual([1, 2, 3].map((number) => `Metro Echo - Night Line ${number}.mp3`));
  expect(await application.ask('track:getAll', {})).toHaveLength(3);

  await press('Close');
  // Five wishes less the three downloaded leave the two that the next check reads.
  await reads('Removed 3 tracks already in your library');
  await reads('All 2');
});

test('a pool that has signed the user out is told, not taken for one without the song', async () => {
  pool.signEverybodyOut();
  await application.ask('wishlist:add', [wish('Metro Echo', 'Night Line 4')]);
  await open('/music/wishlist');
  await reads('session expired — sign in to keep downloading.');
  // The wish that no pool had is searched for no more, either.
  await reads('Sign in 2');
});
