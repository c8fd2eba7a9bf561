import { openConnection } from '../../main/database/connection';
import type { Bench } from './bench';
import type { Figure, Row } from './row';
import { median, medianTime } from './timing';

const RUNS = 5;
const SEARCHES = 100;

export const requests: Row[] = [
  {
    work: 'Load all tracks into the window',
    limit: { timesBare: 2.5 },
    async measure(bench) {
      const asked = Array.from({ length: RUNS }, () => ({ djAppSlug: 'serato' }));
      return { ...(await timeRequests(bench, 'track:getAll', asked)), bare: await readBareRows(bench.database) };
    },
  },
  {
    work: 'Search for a title',
    limit: { milliseconds: 10 },
    measure: (bench) => {
      const asked = titlesOf(bench.database).map((term) => ({ term }));
      return timeRequests(bench, 'track:match', asked);
    },
  },
];

/** Asks from within the window, one after the other. The answers stay there: carrying them here would take longer. */
async function timeRequests(bench: Bench, channel: string, asked: object[]): Promise<Figure> {
  const page = await bench.page();
  const application = await bench.application();
  // This page asks for nothing by itself.
  await page.goto(new URL('/home', page.url()).href);
  return application.watch(async () => {
    const times = await page.evaluate(
      async (name, requests) => {
        const ipc = RendererBridge?.ipc as { invoke(name: string, request: object): Promise<unknown> } | undefined;
        const each: number[] = [];
        for (const request of requests) {
          const begin = performance.now();
          await ipc?.invoke(name, request);
          each.push(performance.now() - begin);
        }
        return each;
      },
      channel,
      asked,
    );
    return median(times);
  });
}

function titlesOf(database: string): string[] {
  const connection = openConnection(database, { readonly: true });
  return connection
    .prepare<[number], string>("SELECT tags ->> 'title' FROM tracks ORDER BY id % 997, id LIMIT ?")
    .pluck()
    .all(SEARCHES);
}

function readBareRows(database: string): Promise<number> {
  const connection = openConnection(database, { readonly: true });
  const select = connection.prepare<[], { tags: string }>(
    `SELECT id, filePath, isVideo, folderId, scannedAt, isMissing, createdAt, tags FROM tracks
     WHERE isDeleted = 0 ORDER BY filePath`,
  );
  return medianTime(RUNS, () => {
    for (const row of select.all()) JSON.parse(row.tags);
  });
}
