import { basename, join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SeratoCrateReader } from '../main/dj/serato/crate-reader';
import type { Application } from './application';
import { accountRoutes } from './cloud/accounts';
import { aiSetRoutes } from './cloud/ai-sets';
import { makeUserFolder, removeFolder } from './folders';
import { buildForCloud } from './hosted-build';
import { makeLibrary, makeSeratoLibrary, makeSongs, openLibrary, reopenLibrary } from './music-library';
import { StandInCloud } from './stand-in-cloud';
import { userOf } from './user';

const GENERATE = '/ai/playlist/generate';
const SONGS = ['Harbour', 'Night Ferry', 'Glass Tides', 'Vocal Lesson'].map((title) => ({ title, artist: 'Ada' }));
/**
 * Takes the place of the set's last song when the user asks for a change.
 */
const HOUSE = { title: 'House Guest', artist: 'Ada' };

const home = makeUserFolder();
const music = join(home, 'Crates');
let cloud: StandInCloud;
let application: Application;
let page: Page;

beforeAll(async () => {
  await makeSongs(music, [...SONGS, HOUSE]);
  makeSeratoLibrary(home);
  makeLibrary(home, music);
  const phases = [{ label: 'Mixing it all together', ms: 0 }];
  cloud = await StandInCloud.start([accountRoutes(), aiSetRoutes({ songs: SONGS, other: HOUSE, phases })]);
  // The build needs the cloud's address, so the cloud starts first and the application opens last.
  await buildForCloud(cloud.url);
  ({ application, page } = await openLibrary(home));
});
afterAll(async () => {
  // Either may be missing if the preparation failed half-way, and the folder must still go.
  await application?.stop();
  cloud?.stop();
  await removeFolder(home);
});

const { press, reads, inRow } = userOf(() => page);
const openAgent = () => page.locator('nav a[href="/ai-agents"]').click();
const messages = () => cloud.requests.filter(({ path }) => path === GENERATE).map(({ body }) => body.message);

async function restart(): Promise<void> {
  await application.stop();
  ({ application, page } = await reopenLibrary(home));
  await openAgent();
}

test('a conversation comes to a set of the user’s own music, whatever comes between', async () => {
  // The browser itself tries a second time.
  cloud.troubles = { [GENERATE]: [undefined, 'connection lost', 'connection lost'] };
  // The first message gets through and brings a question; the answer to it is lost twice, which
  // leads to "Try Again".
  await openAgent();
  await page.locator('textarea').fill('Boat party & more #1');
  await press('Build It');
  await reads('What is the occasion?');
  await page.locator('textarea').fill('Summer evening');
  await press('Continue');
  await page.waitForSelector('::-p-aria([name="Try Again"])');
  cloud.troubles = {};
  // From here on `messages` counts only what is sent after the restart.
  cloud.requests.length = 0;

  await restart();
  await page.locator('a[href="/ai-agents/new"]').click();
  await press('Try Again');
  await reads('Which genres should it blend?');
  await press('House');
  await press('Disco');
  // The chosen options go out as one message, "house, disco", which the cloud splits at the comma
  // again.
  await press('Continue');
  await reads('Digging through the crates…');
  await reads('Export (4)');
  // The service had to fetch music before it took the last one in.
  expect(messages()).toEqual(['Summer evening', 'house, disco', 'house, disco']);
});

test('a set is changed by hand and by words, and is there as the user left it', async () => {
  // The cloud has no route for this, so its own set keeps "Night Ferry" and the application has to
  // remember the removal.
  await inRow('Night Ferry', 'button[@aria-label="Remove from playlist"]').click();
  // The application ends before it hears what came of the change.
  const REFINE = '/ai/playlist/set-1/refine';
  cloud.troubles = { [REFINE]: [{ delayMs: 1000 }] };
  await page.locator('input[placeholder^="Refine with AI"]').fill('more house, no vocals');
  await page.keyboard.press('Enter');
  // The restart must not come before the request has arrived; the delayed answer then leaves a
  // second to end the application in.
  await expect.poll(() => cloud.requests.some(({ path }) => path === REFINE)).toBe(true);
  await restart();
  await page.locator('tbody a').click();
  await reads('House Guest');
  // What was typed is still there.
  await page.locator('input[placeholder^="Refine with AI"]').click();
  // Asking twice does no harm: the cloud swaps its last song, by now "House Guest", for "House
  // Guest".
  await page.keyboard.press('Enter');
  await reads('Set refined');
  await openAgent();
  await page.locator('tbody a').click();
  // The cloud holds Harbour, Night Ferry, Glass Tides and House Guest; without the one removed by
  // hand, three are left.
  await press('Export (3)');
  await press('Export (1 targets)');
  await reads('Done');
  const crates = await new SeratoCrateReader(home).readAllCrates();
  expect(crates.map(({ trackPaths }) => trackPaths.map((path) => basename(path)))).toEqual([
    ['Harbour.mp3', 'Glass Tides.mp3', 'House Guest.mp3'],
  ]);

  // Only the service knows what it has made of the set, and the window remembers it.
  const asked = cloud.requests.length;
  await restart();
  await page.locator('tbody a').click();
  await reads('Export (3)');
  // The prefix covers making, changing and fetching a set, but not the list under
  // "/ai/generated-playlists", which may be asked for.
  expect(cloud.requests.slice(asked).filter(({ path }) => path.startsWith('/ai/playlist'))).toEqual([]);

  // The service changes it, and only its answer gets lost.
  cloud.troubles = { [REFINE]: ['answer lost'] };
  await page.locator('input[placeholder^="Refine with AI"]').fill('shorter');
  await page.keyboard.press('Enter');
  // "shorter" takes "House Guest" away, and "Night Ferry" stays removed, so two of the cloud's
  // three songs are shown.
  await reads('Export (2)');
});
