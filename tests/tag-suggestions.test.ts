import { join } from 'node:path';
import { parseFile } from 'music-metadata';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Application } from './application';
import { askedTitles, TAG_SEARCH, tagSearch } from './cloud/tag-search';
import { makeUserFolder, removeFolder } from './folders';
import { buildForCloud } from './hosted-build';
import { makeLibrary, makeSongs, openLibrary } from './music-library';
import { StandInCloud } from './stand-in-cloud';
import { userOf } from './user';

/**
 * "Song A" to "Song N". One letter each keeps the order of the list the same as the sorted order
 * that the test compares with.
 */
const SONGS = Array.from({ length: 14 }, (_, number) => `Song ${String.fromCharCode(65 + number)}`);

const home = makeUserFolder();
const music = join(home, 'Crates');
let cloud: StandInCloud;
let application: Application;
let page: Page;

beforeAll(async () => {
  await makeSongs(
    music,
    SONGS.map((title) => ({ title, artist: 'Ada', album: 'Unknown', genre: 'Pop' })),
  );
  makeLibrary(home, music);

  // Every song gets the same kind of answer: its own EP as the best album, "Hits" as the weaker
  // one, and a genre that differs from the "Pop" in the file.
  const search = tagSearch(({ artist, title }) => {
    const found = (source: string, confidence: number, album: string) => ({ source, confidence, artist, title, album });
    const bestMatch = { artist, title, album: `${title} EP`, genres: ['deep house'], confidence: 90, labels: [] };
    return { found: true, bestMatch, results: [found('discogs', 90, `${title} EP`), found('spotify', 85, 'Hits')] };
  });
  cloud = await StandInCloud.start([search]);
  // The first request passes and the second loses its connection. Later ones find the list empty
  // and pass.
  cloud.troubles = { [TAG_SEARCH]: [undefined, 'connection lost'] };
  await buildForCloud(cloud.url);

  ({ application, page } = await openLibrary(home));
  await page.locator('nav a[href="/music/my-music"]').click();
});
afterAll(async () => {
  await application.stop();
  cloud.stop();
  await removeFolder(home);
});

const { inRow, pressText: press } = userOf(() => page);

/** The first dot of a row is that of the album, the second that of the genre. */
const review = (title: string, dot: number) => inRow(title, `td[${dot + 4}]//button[@class="suggestion-dot"]`).click();

/** Makes the last choice in what has opened, and waits until it is gone: while it fades away, it still catches clicks. */
async function choose(text: string): Promise<void> {
  await page.locator(`.MuiPopover-paper ::-p-text(${text})`).click();
  await page.waitForSelector('.MuiPopover-root', { hidden: true });
}

async function tagsOf(title: string) {
  const { common } = await parseFile(join(music, `${title}.mp3`));
  return [common.album, common.genre?.join()];
}

test('the files get exactly what the user chose among the suggestions', async () => {
  // The songs whose request was lost are asked about again.
  await page.locator('::-p-text(14 Tag Suggestions)').setTimeout(60_000).wait();
  // One list of titles for each request, in order. The first and the later ones together must
  // cover all songs once, and the later ones must repeat exactly the lost one.
  const [first = [], lost, ...others] = askedTitles(cloud);
  expect([...first, ...others.flat()].sort()).toEqual(SONGS);
  expect(others.flat()).toEqual(lost);

  await review('Song A', 1);
  await choose('Hits');
  await review('Song B', 1);
  await choose('Keep current, hide suggestion');
  await review('Song A', 2);
  // Choosing a genre leaves the popover open, so `choose`, which waits for it to vanish, is used
  // only for "Done".
  await page.locator('.MuiPopover-paper ::-p-text(Deep House)').click();
  await choose('Done');

  // Songs A and B are settled, which leaves 12 of 14. Taking the tick from C makes 11 to apply,
  // with "Hits" for D, and afterwards only C is still open.
  await page.locator('::-p-text(Review Albums (12))').click();
  await inRow('Song C', 'td//input').click();
  await inRow('Song D', 'button[@class="more"]').click();
  await choose('Hits');
  await press('Apply to 11 Tracks');
  await page.locator('::-p-text(Review Albums (1))').wait();

  // Songs E to N were not touched one by one, so they get the best match as album and keep their
  // genre. Only A had a genre chosen, and it is added behind "Pop", not put in its place.
  const bySuggestion = SONGS.slice(4).map((title) => [`${title} EP`, 'Pop']);
  await expect
    .poll(() => Promise.all(SONGS.map(tagsOf)))
    .toEqual([['Hits', 'Pop,Deep House'], ['Unknown', 'Pop'], ['Unknown', 'Pop'], ['Hits', 'Pop'], ...bySuggestion]);
});
