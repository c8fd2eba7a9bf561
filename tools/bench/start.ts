/*
 * Measures the application's start, its end after a failure, and the way to a usable window. The
 * first two rows launch applications of their own and stop them again, while the last two take
 * theirs from the bench. `openWindow` compares the first paint with that of an empty browser
 * window, both as moments on the system's clock.
 */
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import puppeteer, { type Page } from 'puppeteer-core';
import { findBrowser } from '../../platform/chromium/find-browser';
import { type Application, READY } from '../../tests/application';
import { removeFolder } from '../../tests/folders';
import { ProbedApplication } from './probed-application';
import type { Figure, Row } from './row';
import { medianFigure, time } from './timing';

/**
 * An odd number, so the median is a run that took place: of 400, 410, 420, 430 and 900 ms it is
 * 420.
 */
const RUNS = 5;

export const start: Row[] = [
  {
    work: 'Open the window for the first time',
    limit: { timesBare: 2 },
    async measure() {
      const figures: Figure[] = [];
      for (let run = 0; run < RUNS; run++) figures.push(await openWindow());
      return medianFigure(figures);
    },
  },
  {
    work: 'Report a failure of the main process to a server that never answers',
    limit: { milliseconds: 5500 },
    async measure() {
      // Port 0 lets the system choose a free one. Connections are accepted but nothing answers; a
      // closed port would refuse at once, and there would be no wait to measure.
      const silent = createServer().listen(0, '127.0.0.1');
      await once(silent, 'listening');
      const { port } = silent.address() as AddressInfo;
      const running = await ProbedApplication.start({ environment: { APP_API_URL: `http://127.0.0.1:${port}` } });
      const milliseconds = await time(async () => {
        await running.fail();
        await running.application.ended;
      });
      // The browser ends by itself, and writes its files until then.
      await setTimeout(2000);
      await running.application.stop();
      silent.close();
      return { milliseconds };
    },
  },
  {
    work: 'Start on the library',
    async measure(bench) {
      const milliseconds = await time(() => bench.application());
      // Relies on the bench giving the same application as in the line above.
      return { milliseconds, longestHold: await (await bench.application()).longestHold() };
    },
  },
  {
    work: 'Sign up, and look through the folders',
    async measure(bench) {
      return (await bench.application()).watch(() => time(() => bench.page()));
    },
  },
];

/**
 * Tries again from the start if the first paint was missed, so a figure always has a real time.
 */
async function openWindow(): Promise<Figure> {
  // Not `performance.now()`, whose zero is another one in each process.
  const begin = Date.now();
  const running = await ProbedApplication.launch();
  // A failure becomes `undefined` here, so that the application is still stopped below.
  const painted = await firstPaint(await earliestPage(running.application)).catch(() => undefined);
  await running.application.logged(READY);
  const longestHold = await running.longestHold();
  await running.application.stop();
  // Now and then the first page has given way before it could be asked.
  if (painted === undefined) return openWindow();
  // The bare window opens only after the application has stopped, so the two do not compete. A
  // paint after 900 ms against 500 ms gives 1.8, within the limit of 2.
  return { milliseconds: painted - begin, longestHold, bare: await openBareWindow() };
}

/** An empty application window of the same browser. */
async function openBareWindow(): Promise<number> {
  const profile = mkdtempSync(join(tmpdir(), 'harbenlow-bare-'));
  const begin = Date.now();
  // Without Puppeteer's default arguments the debugging port must be named here, or it could not
  // connect. Chromium does not start as root with its sandbox.
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    ignoreDefaultArgs: true,
    defaultViewport: null,
    args: [
      '--app=data:text/html,<p>Empty',
      `--user-data-dir=${profile}`,
      '--remote-debugging-port=0',
      '--no-first-run',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
  });
  const [page] = await browser.pages();
  if (!page) throw new Error('The browser opened no window.');
  const milliseconds = (await firstPaint(page)) - begin;
  await browser.close();
  await removeFolder(profile);
  return milliseconds;
}

/** The window's very first page, which gives way as soon as the library is open. */
async function earliestPage(application: Application): Promise<Page> {
  for (;;) {
    try {
      // The `await` matters: without it a rejection would pass by the `catch`.
      return await application.page();
    } catch {
      await setTimeout(10);
    }
  }
}

/** The moment in which the page first showed something. */
function firstPaint(page: Page): Promise<number> {
  // Runs inside the page, so it can use nothing from this module.
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const observer = new PerformanceObserver((list) => {
          resolve(performance.timeOrigin + (list.getEntries()[0]?.startTime ?? 0));
        });
        // `buffered` also delivers a paint that came before the observer.
        observer.observe({ type: 'paint', buffered: true });
      }),
  );
}
