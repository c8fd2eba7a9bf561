/*
 * Measures in the application's window how fast the table of My Music opens, answers to keys and
 * clicks, and scrolls. Opening and answering are timed by a watcher that is put into the page
 * before the act: it starts at the event's own time stamp and ends after a paint, so the way from
 * the bench to the browser does not count. Scrolling is timed by counting frames instead. The slow
 * preparations, such as loading the whole list, come before application.watch begins.
 */
import type { Page } from 'puppeteer-core';
import type { Bench } from './bench';
import type { Figure, Row } from './row';
import { median } from './timing';

/** The table of tracks: that of the folders has no artists. */
const FIRST_ROW = 'table:has(th[data-column="artist"]) tbody tr';
const SEARCHED = 'machine';
const FILTERS = ['BPM', 'Genre', 'Keys', 'Cues'];
const SORTED = ['title', 'artist', 'bpm', 'genre'];
/** The window has answered when nothing has changed for so long. */
const QUIET_TIME = 400;

export const myMusic: Row[] = [
  { work: 'Open My Music, until its first rows', limit: { milliseconds: 1500 }, measure: openMyMusic },
  { work: 'Open My Music sorted by title, until its first rows', limit: { milliseconds: 1500 }, measure: openSorted },
  {
    work: 'Search My Music, the slowest key',
    limit: { milliseconds: 100 },
    // The word is spread into its letters, so seven keys go into the same field one after the
    // other and the search grows: "m", "ma", "mac" and so on.
    measure: (bench) =>
      slowestAnswer(bench, [...SEARCHED], async (page, key) => {
        await page.keyboard.press(key as 'a');
      }),
  },
  {
    work: 'Filter My Music, the slowest filter',
    limit: { milliseconds: 200 },
    measure: (bench) =>
      slowestAnswer(bench, FILTERS, (page, name) => page.locator(`fieldset ::-p-text(${name})`).click()),
  },
  {
    work: 'Sort My Music, the slowest column',
    limit: { milliseconds: 300 },
    measure: (bench) =>
      slowestAnswer(bench, SORTED, (page, column) => page.locator(`th[data-column="${column}"] .label`).click()),
  },
  { work: 'Scroll through My Music, for each frame', limit: { timesBare: 1.25 }, measure: scroll },
];

async function openSorted(bench: Bench): Promise<Figure> {
  const page = await bench.page();
  await openWholeList(page);
  const title = page.locator('th[data-column="title"] .label');
  await title.click();
  // This loads the page anew, so the row relies on the chosen order outlasting a load.
  const figure = await openMyMusic(bench);
  // Downwards, and then as it was.
  await title.click();
  await title.click();
  return figure;
}

/** From a page that was loaded anew, so that nothing is there from an earlier look. */
async function openMyMusic(bench: Bench): Promise<Figure> {
  const page = await bench.page();
  const application = await bench.application();
  await page.goto(new URL('/charts', page.url()).href);
  const link = page.locator('nav a[href="/music/my-music"]');
  await link.wait();
  return application.watch(async () => {
    const watch = await page.evaluateHandle((row) => {
      const painted = new Promise<number>((resolve) => {
        document.addEventListener('click', ({ timeStamp }) => {
          const look = () => {
            // A frame callback runs before its frame is painted. The timeout lets that paint
            // happen first, so the time includes it.
            if (document.querySelector(row)) setTimeout(() => resolve(performance.now() - timeStamp));
            else requestAnimationFrame(look);
          };
          look();
        });
      });
      // The promise is wrapped in an object because evaluateHandle would wait for a bare one, and
      // the click that fulfils it comes only afterwards.
      return { painted };
    }, FIRST_ROW);
    await link.click();
    return watch.evaluate(({ painted }) => painted);
  });
}

/** Does one thing after the other, as a user would, and yields the slowest answer. */
async function slowestAnswer(
  bench: Bench,
  acts: string[],
  perform: (page: Page, act: string) => Promise<void>,
): Promise<Figure> {
  const page = await bench.page();
  const application = await bench.application();
  await openWholeList(page);
  return application.watch(async () => {
    const times: number[] = [];
    // The acts build on each other: nothing is undone between them, and the next one waits until
    // the table has been quiet after the last.
    for (const act of acts) times.push(await timeAnswer(page, () => perform(page, act)));
    return Math.max(...times);
  });
}

/** My Music with nothing chosen and the cursor in its search field. */
export async function openWholeList(page: Page): Promise<void> {
  await page.goto(new URL('/music/my-music', page.url()).href);
  // While there is no grid, Number(undefined) is NaN, which is not above 90,000, so the wait goes
  // on.
  await page.waitForFunction(() => Number(document.querySelector('[role=grid]')?.ariaRowCount) > 90_000);
  await page.locator('::-p-aria([name="Search tracks"][role="textbox"])').click();
}

/** From the key or click until the table shows what it has changed. */
async function timeAnswer(page: Page, act: () => Promise<void>): Promise<number> {
  const watch = await page.evaluateHandle((quietTime) => {
    const answered = new Promise<number>((resolve) => {
      const start = ({ timeStamp }: Event) => {
        // Without a change in the table this stays the time of the event, and the answer is 0 ms.
        let painted = timeStamp;
        let timer = 0;
        const wait = () => {
          clearTimeout(timer);
          timer = window.setTimeout(() => {
            changes.disconnect();
            // The quiet time is not counted. With an event at 1000, a change at 1050 and its paint
            // at 1060, the timer ends at about 1450 and the answer is 60 ms.
            resolve(painted - timeStamp);
          }, quietTime);
        };
        const changes = new MutationObserver(() => {
          const afterPaint = () => {
            painted = performance.now();
          };
          requestAnimationFrame(() => setTimeout(afterPaint));
          wait();
        });
        // Changes of other attributes, such as class or style, do not count as an answer and do
        // not prolong the wait.
        changes.observe(document.querySelector('[role=grid]') ?? document.body, {
          subtree: true,
          childList: true,
          characterData: true,
          attributeFilter: ['aria-rowcount', 'aria-sort'],
        });
        // Starts the timer even if nothing ever changes; otherwise the promise would stay open.
        wait();
      };
      // Keys start the time at keydown, clicks at pointerup, which comes before the click event.
      // Capturing at the document lets this run before handlers further down begin to work.
      for (const type of ['keydown', 'pointerup']) {
        document.addEventListener(type, start, { capture: true, once: true });
      }
    });
    return { answered };
  }, QUIET_TIME);
  await act();
  return watch.evaluate(({ answered }) => answered);
}

async function scroll(bench: Bench): Promise<Figure> {
  const page = await bench.page();
  const application = await bench.application();
  await page.goto(new URL('/charts', page.url()).href);
  const bare = median([await timeFrame(page), await timeFrame(page), await timeFrame(page)]);
  await openWholeList(page);
  return { ...(await application.watch(() => timeFrame(page))), bare };
}

/** Turns the wheel for some seconds and yields the time between two frames. Fails when the table shows a gap. */
async function timeFrame(page: Page): Promise<number> {
  // Not awaited yet: the frames must be counted while the wheel turns below.
  const drawn = page.evaluate(
    () =>
      new Promise<number>((resolve, reject) => {
        const begin = performance.now();
        let frames = 0;
        const count = () => {
          frames += 1;
          const table = document.querySelector('[role=grid]');
          const box = table?.parentElement?.getBoundingClientRect();
          const rows = document.querySelectorAll('tbody tr');
          // A page without a grid has no box and passes. Otherwise the last row may end up to 20
          // pixels above the lower edge: with an edge at 800, a row ending at 785 is fine and one
          // at 770 is a gap.
          const isFilled = !box || (rows.item(rows.length - 1)?.getBoundingClientRect().bottom ?? 0) >= box.bottom - 20;
          if (!isFilled) reject(new Error('The table showed a gap while it was scrolled'));
          else if (performance.now() - begin < 3000) requestAnimationFrame(count);
          else resolve((performance.now() - begin) / frames);
        };
        requestAnimationFrame(count);
      }),
  );
  const session = await page.createCDPSession();
  // A negative distance scrolls down. 40,000 pixels at 12,000 a second take about 3.3 seconds,
  // longer than the 3 seconds in which frames are counted.
  await session.send('Input.synthesizeScrollGesture', { x: 600, y: 500, yDistance: -40_000, speed: 12_000 });
  await session.detach();
  return drawn;
}
