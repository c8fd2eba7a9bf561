/*
 * Runs one application against a local cloud and checks playlists that come from a Spotify link
 * and from curated lists. The setup makes the user's four songs as files, builds for the cloud's
 * address and opens the library. The tests share the page, the cloud and the home folder and
 * depend on their order: the second reloads the playlist that the first left open. The last one
 * reads the first crate it finds, which holds because no earlier test completes an export.
 */
import { basename, join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SeratoCrateReader } from '../main/dj/serato/crate-reader';
import { type Application, untilUncovered } from './application';
import { accountRoutes } from './cloud/accounts';
import { curatedPlaylistRoutes } from './cloud/curated-playlists';
import { streamingRoutes } from './cloud/streaming';
import { makeUserFolder, removeFolder } from './folders';
import { buildForCloud } from './hosted-build';
import { makeLibrary, makeSeratoLibrary, makeSongs, openLibrary } from './music-library';
import { StandInCloud } from './stand-in-cloud';
import { userOf } from './user';

const OWNED = ['Harbour', 'Night Ferry', 'Glass Tides', 'Paper Moon'].map((title) => ({ title, artist: 'Ada' }));
/**
 * None of these has a file in the library. With the four owned songs the playlist has 260 tracks,
 * of which 4 can be exported and 256 are left for the wishlist.
 */
const OTHERS = Array.from({ length: 256 }, (_, number) => ({ title: `Number ${number + 1}`, artist: 'Somebody' }));
const SUMMER = { id: '37i9dQZF1DX', name: 'Summer', songs: [...OWNED, ...OTHERS] };
/**
 * Positions count from 1 and the genres alternate, so Night Ferry and Paper Moon are the two Funk
 * songs, at positions 2 and 4.
 */
const WARM_UP = {
  id: 'warm-up',
  title: 'Warm-up',
  provider: 'beatport',
  tracksData: OWNED.map((song, index) => ({ ...song, position: index + 1, genre: ['House', 'Funk'][index % 2] })),
};

const home = makeUserFolder();
const music = join(home, 'Crates');
let cloud: StandInCloud;
let application: Application;
let page: Page;

beforeAll(async () => {
  await makeSongs(music, OWNED);
  makeSeratoLibrary(home);
  makeLibrary(home, music);
  // The cloud has to run before the build, which needs its address.
  cloud = await StandInCloud.start([accountRoutes(), streamingRoutes([SUMMER]), curatedPlaylistRoutes([WARM_UP])]);
  await buildForCloud(cloud.url);
  ({ application, page } = await openLibrary(home));
});
afterAll(async () => {
  // A failed setup may leave these unset. Without the question marks that would throw here, and
  // the folder would stay behind.
  await application?.stop();
  cloud?.stop();
  await removeFolder(home);
});

const { press, reads, inRow } = userOf(() => page);

/**
 * The link has a language part and a query around the id, as shared links often do.
 */
const importSummer = () =>
  page.locator('input[role=combobox]').fill(`https://open.spotify.com/intl-de/playlist/${SUMMER.id}?si=8d1f`);

test('a long playlist opens by its link, and goes on where a page of it was lost', async () => {
  // Just the fifth entry is a failure. The test then expects 200 of 260 tracks, so 60 are still to
  // load.
  cloud.troubles = {
    [`/spotify/playlist/${SUMMER.id}`]: [undefined, undefined, undefined, undefined, { status: 503 }],
  };
  await page.locator('nav a[href="/playlists/import-spotify"]').click();
  await importSummer();
  await reads('200 of 260 tracks are here');
  await reads('Export (4)');

  // What the user does meanwhile stays.
  await inRow('Harbour', 'button[@aria-label="Remove from playlist"]').click();
  await press('Load The Rest');
  await reads('Add to Wishlist (256)');
  // Harbour was removed before the rest came, so 3 of the 4 owned songs remain. A count of 4 would
  // mean that loading had brought it back.
  await reads('Export (3)');

  // Imported again, it is whole.
  await page.locator('nav a[href="/playlists/import-spotify"]').click();
  await press('Yes, Leave');
  await importSummer();
  await reads('Export (4)');
});

test('a playlist that cannot be read after a reload can be tried again', async () => {
  // Many failures in a row, so that a few repeated requests do not already get the playlist.
  cloud.troubles = { [`/spotify/playlist/${SUMMER.id}`]: Array(20).fill({ status: 503 }) };
  await page.reload();
  await untilUncovered(page);
  await reads('Something went wrong!');
  // The trouble has to end before the click, or the new try would fail too.
  cloud.troubles = {};
  await page.locator('::-p-text(Try Again)').click();
  await reads('Export (4)');
});

test('filters of curated playlists stay reset, however short before the slider was moved', async () => {
  await page.locator('nav a[href="/playlists/curated-playlists"]').click();
  await press('BPM Filter');
  await page.locator('input[type=range]').wait();
  await page.focus('input[type=range]');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Escape');
  await page.waitForSelector('[role=dialog]', { hidden: true });
  await press('Reset Filters');
  // Nothing on the page tells that a late change of the slider did not come, so the test gives it
  // a second before it looks.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await reads('BPM Filter');
});

test('a filter hides songs of a curated playlist, and loses none', async () => {
  await page.locator('nav a[href="/playlists/curated-playlists"]').click();
  await page.locator('::-p-aria([name="Warm-up"][role="link"])').click();
  await press('Funk (2)');
  await reads('Showing 2 of 4 tracks');
  await inRow('Paper Moon', 'td').click({ button: 'right' });
  // Moves Paper Moon from position 4 to 1 while the two House songs are hidden.
  await page.locator('input[inputmode="numeric"]').fill('1');
  await page.keyboard.press('Enter');

  await page.waitForSelector('[role=presentation]', { hidden: true });
  // The count includes the hidden songs: 4, though 2 are shown.
  await press('Export (4)');
  await press('Export (1 targets)');
  await reads('Done');
  const [crate] = await new SeratoCrateReader(home).readAllCrates();
  expect(crate?.trackPaths.map((path) => basename(path, '.mp3'))).toEqual([
    'Paper Moon',
    'Harbour',
    'Night Ferry',
    'Glass Tides',
  ]);
});
