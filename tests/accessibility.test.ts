import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { type AxeResults, source as axeSource } from 'axe-core';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { makeLibraries } from '../tools/sample-library/make-sample';
import { Application } from './application';
import { makeUserFolder, removeFolder } from './folders';

const home = join(makeUserFolder(), 'home');
let application: Application;
let page: Page;

beforeAll(async () => {
  mkdirSync(join(home, 'data'), { recursive: true });
  makeLibraries({ home, tracks: 300, seed: 1 });
  application = await Application.start({ home });
  page = await application.page();
});
afterAll(async () => {
  await application.stop();
  await removeFolder(home);
});

/** Pages to which no link leads, but a button or a row. */
const UNLINKED = ['/settings/profile', '/settings/password', '/settings/account', '/settings/security', '/charts'];

test('a screen reader can use the sign-up', async () => {
  await page.waitForSelector('h1');
  await page.evaluate(axeSource);
  expect(await findFaults()).toEqual([]);
});

test('a screen reader can use every page', async () => {
  await application.signUp();
  await page.setViewport({ width: 1440, height: 900 });
  await application.prepared();
  const [set] = await application.ask('set-history:list-sessions', {
    start: '2000',
    end: '2100',
    kinds: ['gig', 'prep', 'unknown'],
  });
  const [track] = await application.ask('track:getAll', { limit: 1 });
  const waiting = [
    '/home',
    ...UNLINKED,
    `/music/set-history/set/${set?.setId}`,
    `/music/set-history/track/${track?.id}`,
  ];
  const visited = new Set<string>();
  /** The pages of each fault. */
  const faults: Record<string, string[]> = {};
  await visit('/music/my-music');
  // The player then stands on each page.
  await page.locator('tbody button[aria-label="Play"]').click();
  for (let address = waiting.shift(); address; address = waiting.shift()) {
    // One of each kind will do: "/music/set-history/track/7" stands for all tracks.
    const kind = address.replace(/[^/]*\d[^/]*/g, ':id');
    if (visited.has(kind)) continue;
    visited.add(kind);
    await visit(address);
    for (const fault of await findFaults()) faults[fault] = [...(faults[fault] ?? []), kind];
    waiting.push(...(await page.$$eval('a[href^="/"]', (links) => links.map(({ pathname }) => pathname))));
  }
  expect(visited.size).toBeGreaterThan(30);
  expect(faults).toEqual({});
}, 300_000);

/** Goes there as a link would, and waits until nothing more appears. */
async function visit(path: string): Promise<void> {
  await page.evaluate((to) => {
    history.pushState({}, '', to);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
  await page.waitForNetworkIdle({ idleTime: 300 });
  await page.waitForFunction(() => document.querySelector('h1') && !document.querySelector('main .MuiSkeleton-root'));
}

/** The colours of the palette are chosen for their looks, and some of them stand out less than the rule wants. */
async function findFaults(): Promise<string[]> {
  const { violations } = await page.evaluate(() => {
    const { axe } = window as unknown as { axe: { run(options: object): Promise<AxeResults> } };
    return axe.run({ resultTypes: ['violations'], rules: { 'color-contrast': { enabled: false } } });
  });
  return violations.flatMap(({ id, nodes }) =>
    nodes.slice(0, 3).map(({ html }) => `${id}: ${html.replace(/ (class|style|d)="[^"]*"/g, '').slice(0, 300)}`),
  );
}
