import { openConnection } from '../../main/database/connection';
import type { Row } from './row';
import { median, medianTime } from './timing';

const RUNS = 5;
const SEARCHES = 100;

export const requests: Row[] = [
  {
    work: 'Load all tracks into the window',
    limit: { timesBare: 2.5 },
    async measure(bench) {
      const page = await bench.page();
      return (await bench.application()).time(async () => {
        // The answer stays in the page: carrying it here would take longer than all the rest.
        await page.evaluate(async () => {
          await RendererBridge?.ipc.invoke('track:getAll', { djAppSlug: 'serato' });
        });
      });
    },
    bare(bench) {
      const connection = openConnection(bench.database);
      const select = connection.prepare(
        `SELECT id, filePath, isVideo, folderId, scannedAt, isMissing, createdAt, tags FROM tracks
         WHERE isDeleted = 0 ORDER BY filePath`,
      );
      return medianTime(RUNS, () => {
        for (const row of select.all() as { tags: string }[]) JSON.parse(row.tags);
      });
    },
  },
  {
    work: 'Search for a title',
    limit: { milliseconds: 10 },
    async measure(bench) {
      const page = await bench.page();
      const titles = titlesOf(bench.database);
      const times = await page.evaluate(async (terms) => {
        const each: number[] = [];
        for (const term of terms) {
          const begin = performance.now();
          await RendererBridge?.ipc.invoke('track:match', { term });
          each.push(performance.now() - begin);
        }
        return each;
      }, titles);
      return { milliseconds: median(times) };
    },
  },
];

function titlesOf(database: string): string[] {
  const connection = openConnection(database, { readonly: true });
  return connection
    .prepare<[number], string>("SELECT tags ->> 'title' FROM tracks ORDER BY id % 997, id LIMIT ?")
    .pluck()
    .all(SEARCHES);
}
