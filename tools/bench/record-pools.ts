import puppeteer, { type Page } from 'puppeteer-core';
import type { WantedTrack } from '../../common/dj-pools';
import { openConnection } from '../../main/database/connection';
import { findBrowser } from '../../platform/chromium/find-browser';
import { PoolSite } from '../../tests/pool-site/pool-site';
import type { Bench } from './bench';
import { openWholeList } from './my-music';
import { ProbedApplication } from './probed-application';
import type { Figure, Row } from './row';
import { medianFigure, time } from './timing';

const SONGS = 7;
const WISHES = 5000;

export const recordPools: Row[] = [
  { work: 'Search three record pools at once', limit: { timesBare: 5 }, measure: searchPools },
  { work: `Look for ${WISHES} wishes in the library`, limit: { milliseconds: 10_000 }, measure: checkWishes },
];

/** The site's browser stays for some minutes and would count as the memory of other work, so this one is the last. */
export const hiddenSite: Row = {
  work: "Open a record pool's hidden site beside My Music, and search it",
  memoryLimit: 1800,
  async measure(bench) {
    const page = await bench.page();
    const running = await bench.application();
    await openWholeList(page);
    await running.application.ask('dj:pools:add-subscription', { slug: bench.pool });
    return running.watch(() => page.evaluate(searchAll, [bench.pool], { artist: 'Metro Echo', title: 'Night Line 1' }));
  },
};

/** Half of them are there. The second look at a library that has not changed is the usual one. */
async function checkWishes(bench: Bench): Promise<Figure> {
  const { application } = await bench.application();
  await bench.page();
  const songs = songsOf(bench.database, WISHES);
  const items = songs.map((song, id) => ({
    id,
    ...song,
    title: id % 2 ? song.title : `${songs.at(-id)?.title} Nowhere`,
  }));
  const check = () => time(() => application.ask('wishlist:checkLibrary', items));
  const figure = await (await bench.application()).watch(check);
  return { ...figure, outcome: `again: ${Math.round(await check())} ms` };
}

function songsOf(database: string, count: number): WantedTrack[] {
  const connection = openConnection(database, { readonly: true });
  const songs = connection
    .prepare<[number], WantedTrack>(
      `SELECT tags ->> '$.artist[0]' AS artist, tags ->> 'title' AS title FROM tracks
       WHERE artist <> '' AND title <> '' ORDER BY id % 997, id LIMIT ?`,
    )
    .all(count);
  connection.close();
  return songs;
}

/** The bare way opens the same pages of results in a browser that is there already. */
async function searchPools(): Promise<Figure> {
  const server = await PoolSite.start();
  server.isOpenToAll = true;
  const sites = [server.address(), server.address('cratebase'), server.address()];
  const slugs = ['direct-music-service', 'djcity', 'heavy-hits'];
  const { HARBENLOW_SITE_SWITCHES = '' } = server.environment;
  const HARBENLOW_POOL_SITES = slugs.map((slug, index) => `${slug}=${sites[index]}`).join(' ');
  const running = await ProbedApplication.start({ environment: { HARBENLOW_SITE_SWITCHES, HARBENLOW_POOL_SITES } });
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    args: ['--no-sandbox', ...server.browserSwitches],
  });
  try {
    const page = await running.application.signUp();
    for (const slug of slugs) await running.application.ask('dj:pools:add-subscription', { slug });
    const search = (title: string) => page.evaluate(searchAll, slugs, { artist: 'Metro Echo', title });
    // Starts the browsers of the sites.
    await search('Night Line 20');
    // Only the front page of a window is drawn, and with it the rows that come into view.
    const windows = await Promise.all(sites.map(() => browser.createBrowserContext()));
    const tabs = await Promise.all(windows.map((window) => window.newPage()));
    const figures: Figure[] = [];
    for (let song = 1; song <= SONGS; song++) {
      const title = `Night Line ${song}`;
      const figure = await running.watch(() => search(title));
      figures.push({ ...figure, bare: await time(() => openResults(tabs, sites, `Metro Echo ${title}`)) });
    }
    return medianFigure(figures);
  } finally {
    await browser.close();
    await running.application.stop();
    await server.stop();
  }
}

/** Runs in the window, and asks as a click on "search" does. */
async function searchAll(slugs: string[], track: WantedTrack): Promise<number> {
  const begin = performance.now();
  const answers = await Promise.all(
    slugs.map((slug) => RendererBridge?.ipc.invoke('dj:pools:search-track', { slug, ...track })),
  );
  if (answers.some((found) => !found?.length)) throw new Error(`A pool has not found ${track.title}.`);
  return performance.now() - begin;
}

async function openResults(tabs: Page[], sites: string[], query: string): Promise<void> {
  const open = async (tab: Page, site = '') => {
    await tab.goto(`${site}search?q=${encodeURIComponent(query)}`);
    await tab.waitForSelector('.track');
  };
  await Promise.all(tabs.map((tab, index) => open(tab, sites[index])));
}
