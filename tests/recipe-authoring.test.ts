import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Application, newHome } from './application';
import { accountRoutes } from './cloud/accounts';
import { type KnownPools, poolRoutes } from './cloud/dj-pools';
import { type RecipeAuthor, recipeAuthorRoutes } from './cloud/pool-recipes';
import { removeFolder } from './folders';
import { buildForCloud } from './hosted-build';
import { makeLibrary } from './music-library';
import { PoolSite } from './pool-site/pool-site';
import { PoolWindow } from './pool-site/sign-in';
import { StandInCloud } from './stand-in-cloud';
import { userOf } from './user';

/** It has no address for its results, so that its search has to be found. */
const slug = 'djcity';
const home = newHome();
const music = join(home, 'Music');
/**
 * Both sets of routes below get this same object, and the last test reads the saved recipe from
 * it.
 */
const known: KnownPools = { recipes: {}, probes: [], searches: [], reports: [] };
/**
 * The second test swaps the list inside this object. The routes hold the object itself, so it must
 * not be replaced as a whole.
 */
const author: RecipeAuthor = { mistakes: [] };
let pool: PoolSite;
let cloud: StandInCloud;
let window: PoolWindow;
let application: Application;
let page: Page;
let site: Page;

beforeAll(async () => {
  mkdirSync(music);
  makeLibrary(home, music);
  pool = await PoolSite.start();
  cloud = await StandInCloud.start([accountRoutes(), poolRoutes(known), recipeAuthorRoutes(known, author)]);
  // Vite writes such variables into the pages while it builds, so this has to be set before the
  // build. The cloud must be running by then too, because its address goes into the build.
  process.env.VITE_POOL_TEST_ARTIST = 'Metro Echo';
  await buildForCloud(cloud.url, { isDevelopment: true });

  window = await PoolWindow.of(pool, slug);
  ({ application, page } = await window.openLibrary(home));
});
afterAll(async () => {
  // The question marks cover a setup that failed halfway, when some of these were never assigned.
  // The folder goes last, after the application that uses it has stopped.
  await application?.stop();
  await pool?.stop();
  cloud?.stop();
  await removeFolder(home);
});

/**
 * The page is handed over as a function because it is assigned only in `beforeAll`, after this
 * line has run.
 */
const { open, pressText: press, reads } = userOf(() => page);
const inSite = (selector: string) => site.locator(selector).click();

/**
 * Each recording gets its own `site`, since the page of a cancelled one is no longer the one to
 * click in. `window.open` returns only when the site shows its start address.
 */
async function openRecorder(): Promise<void> {
  await open('/dj-pools');
  await press('Recipe');
  await press('Record manually');
  site = await window.open();
  await reads('Don’t type yet');
}

/**
 * The prompt is in the application's page and the typing happens in the site's. Waiting for the
 * first keeps the search from starting before the recorder asks for it.
 */
async function searchFor(text: string): Promise<void> {
  await reads('then press Enter');
  await site.locator('input[name="q"]').fill(text);
  await site.keyboard.press('Enter');
}

/** The user clicks a download on the site and gives it a name. */
async function tag(label: string, name: string): Promise<void> {
  // Counted before the click, so that the new card is known by its place: with one card there
  // already, the name goes into the second. The locator then waits until that card appears.
  const count = (await page.$$('[data-testid^="tag-downloads-card-"]')).length;
  await page.locator('[data-testid="tag-downloads-pause-listener"]').wait();
  await inSite(`.track a ::-p-text(${label})`);
  const field = `:nth-child(${count + 1} of [data-testid^="tag-downloads-card-"]) input`;
  await page.locator(field).fill(name);
}

/** What a user gets who wants this song in this version. */
async function download(title: string, version: string): Promise<string[]> {
  // "All 1" holds only if the wishlist was empty before, which is why the song is removed again at
  // the end. The result lists the titles of the whole library, not just the new one, so a second
  // download also returns the first.
  await application.ask('wishlist:add', [{ artist: 'Metro Echo', title }]);
  await open('/music/wishlist');
  await reads('All 1');
  await press('Expand all');
  await page.locator(`button[aria-label="Download ${version}"]`).click();
  await press('Remove from wishlist');
  const tracks = await application.ask('track:getAll', {});
  return tracks.flatMap(({ tags }) => tags?.title ?? []);
}

test('a recipe is made from what the user does on the site', async () => {
  await openRecorder();
  await press('Cancel recording');
  await reads('Recipe recording canceled');

  await openRecorder();
  await inSite('input[name="q"]');
  await searchFor('Slow Signal');
  await reads('click the row that matches');
  await page.locator('[aria-label="Redo step 3"]').click();
  await searchFor('Night Line 1');
  await press('Skip this step');
  await tag('Clean', 'Clean Edit');
  await tag('Instrumental', 'Karaoke');
  // A preview is waited for, and then not wanted.
  await press('+ Add preview');
  await reads('Listening — click the preview button');
  await press('Done — review & create');
  await press('Create recipe');
  await reads('Recipe saved (id: 0).');
  await press('Done');

  const [request] = cloud.requests.filter(({ path }) => path.endsWith('/author'));
  expect(request?.body.capture).toMatchObject({ capturedQuery: 'Night Line 1' });
  // Another song than the recorded one shows that the recipe searches anew. The user's name
  // "Karaoke" has to lead to the site's "Instrumental", as tagged above.
  expect(await download('Night Line 7', 'Karaoke')).toEqual(['Night Line 7 (Instrumental)']);
});

test('a recipe is made from pictures, and put right by pointing at a song', async () => {
  // With this selector the artist is read as the title. The songs of "Metro Echo" all have the
  // same artist, so the titles come out alike and the application asks for help.
  author.mistakes = [{ titleSelector: '.artist' }];
  await open('/dj-pools');
  await press('Recipe');
  await reads('The titles I found all look the same');
  await press('Let me point at the right song');
  // `page` and not `open`: the latter would wait for the site's start address, and here the site
  // may be showing something else.
  site = await window.page();
  await site.locator('::-p-text(Click the right song.)').wait();
  await inSite('.track:nth-of-type(3) .title');
  await reads('Your recipe is ready. I pulled 20 songs');
  await press('Done');
  expect(await download('Night Line 8', 'Dirty')).toContain('Night Line 8 (Dirty)');
});

/** Each time, waits for what moves the buttons under the mouse: the window gets its new place, and the editor unfolds. */
async function openEditor(): Promise<void> {
  // The window must first be back at nearly the full width of the screen. Otherwise the wait for
  // less than 500 below could be met by the narrow state of an earlier visit.
  await page.waitForFunction(() => innerWidth > screen.width - 10);
  await page.locator('[aria-label="Show website of DJ City"]').click();
  await page.waitForFunction(() => innerWidth < 500);
  await press('Edit automation steps');
  await page.waitForSelector('[data-testid="pool-view-chrome"] .MuiCollapse-entered');
}

test('the editor writes nothing over a recipe that it could not read', async () => {
  // The first request for the recipe passes and the second fails with 500. After that the list is
  // used up, so the request that "Retry" sends is answered normally.
  cloud.troubles = { [`/dj-pools/${slug}/recipe/active`]: [undefined, { status: 500 }] };
  await open('/dj-pools');
  await openEditor();
  await reads('Editing from the catalog defaults');
  // The button's state is read directly, because a click through a locator would wait for it to
  // become enabled.
  expect(await page.$eval('::-p-text(Save recipe)', (button) => (button as HTMLButtonElement).disabled)).toBe(true);
  await press('Retry');
  // Whoever closes the site before saving finds the change when they are back.
  await page.locator('::-p-aria(Result row)').fill('#results li.track.new');
  await press('Done');
  await openEditor();
  await press('Save recipe');
  await reads('Saved automation recipe for DJ City');
  expect(known.recipes[slug]?.selectors).toMatchObject({ resultRowSelector: '#results li.track.new' });
});
