/*
 * Drives the started application through its page and checks what surrounds the screens: the menu,
 * the way back, a narrow window and an unknown address. One application and one page serve the
 * tests, which run in order and build on each other. The first completes the set-up that the later
 * ones need, and the second expects a user who has not yet looked at the tools. A window size
 * stays until a later test sets another.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Application } from './application';

let application: Application;
let page: Page;

beforeAll(async () => {
  application = await Application.start();
  page = await application.signUp();
});
afterAll(() => application.stop());

/**
 * Reads at once and rejects if there is no `h1`, so wait for `untilUncovered` first.
 */
const heading = () => page.$eval('h1', (title) => title.textContent);

/** Waits until start-up no longer covers the page. */
const untilUncovered = () => page.waitForFunction(() => document.querySelector('#root:not([inert]) h1'));

test('the first sign-in shows the frame without a refused request', async () => {
  await page.locator('::-p-text(Add your music folders)').wait();
  await application.ask('startup:setup-complete');
  await untilUncovered();
  await page.locator('nav[aria-label="main navigation"]').wait();
  expect(application.log).not.toContain('Blocked IPC call');
});

test('whoever comes back meets the tools once, and from then on begins at home', async () => {
  const start = async () => {
    // Resolving against the current address keeps the origin, including its port.
    await page.goto(new URL('/', page.url()).href);
    await untilUncovered();
    return new URL(page.url()).pathname;
  };
  expect(await start()).toBe('/discover');
  const newMarks = () => page.$$eval('main .MuiChip-root', (chips) => chips.map(({ textContent }) => textContent));
  expect(await newMarks()).toEqual(['1 NEW', 'NEW']);
  await page.locator('main ::-p-text(See what it does)').click();
  await page.locator('[role=dialog] ::-p-text(Maybe later)').click();
  expect(await newMarks()).toEqual([]);
  expect(await start()).toBe('/home');
});

test('every entry of the menu opens its page, and the way back leads through them', async () => {
  await page.setViewport({ width: 1500, height: 1000 });
  await page.locator('nav[aria-label="main navigation"] a[href="/music/my-music"]').wait();
  const entries = await page.$$eval('nav[aria-label="main navigation"] a', (links) =>
    links.map(({ textContent, pathname }) => ({ label: textContent, path: pathname })),
  );
  // Without this lower bound, an empty menu would let the loop below pass without checking a
  // single entry.
  expect(entries.length).toBeGreaterThan(15);
  // A screen's heading is its menu label except here: the library is empty, so Home shows this
  // text instead.
  const headings: Record<string, string> = { Home: 'No Music in Library' };
  for (const { label, path } of entries) {
    await page.locator(`nav[aria-label="main navigation"] a[href="${path}"]`).click();
    await page.waitForFunction(
      (title) => document.querySelector('h1')?.textContent === title,
      {},
      headings[label] ?? label,
    );
    expect(new URL(page.url()).pathname).toBe(path);
  }
  await page.locator('[aria-label="Go back to previous page"]').click();
  // The loop ended on the last entry, so one step back must lead to the last but one.
  await page.waitForFunction((to) => location.pathname === to, {}, entries.at(-2)?.path);
});

test('a window that shrinks keeps its page and its menu in reach', async () => {
  await page.setViewport({ width: 1200, height: 800 });
  // At this width the test has to open the sidebar before it can reach the links.
  await page.locator('[aria-label="Open the sidebar"]').click();
  await page.locator('nav[aria-label="main navigation"] a[href="/discover"]').click();
  await page.waitForFunction(() => location.pathname === '/discover');
});

test('a window that opens on a page that does not exist is usable all the same', async () => {
  await page.goto(new URL('/no/such/page', page.url()).href);
  await untilUncovered();
  expect(await heading()).toBe('Something went wrong!');
  await page.locator('[aria-label="open profile"]').click();
  await page.locator('::-p-text(Edit Profile)').click();
  await page.locator('nav[aria-label="main navigation"]').wait();
});
