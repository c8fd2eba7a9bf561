/**
 * `npm run bench`: the figures that this application promises, measured on a library of 100,000 tracks.
 *
 * "Bare" is the same work by the shortest way there is, measured beside it: the limits that are a ratio hold on any
 * machine. "Longest hold" is how long the main event loop stood still; it should stay below 250 ms. An exclamation mark
 * stands behind what is too much. Words after the command choose the rows whose names hold one of them:
 *
 *     npm run bench -- search "database V2"
 *
 * A new row is one more object in the list of its file.
 */
import { resolve } from 'node:path';
import { analysis } from './analysis';
import { Bench } from './bench';
import { djFiles } from './dj-files';
import { djSync, djSyncInApplication } from './dj-sync';
import { duplicates } from './duplicates';
import { myMusic } from './my-music';
import { player } from './player';
import { playlists } from './playlists';
import { hiddenSite, recordPools } from './record-pools';
import { requests } from './requests';
import type { Row } from './row';
import { fullScan, scan } from './scan';
import { start } from './start';
import { formatTable, type Result } from './table';
import { tagEditing } from './tag-editing';
import { tagPropagation } from './tag-propagation';
import { textIndex } from './text-index';
import { transport } from './transport';

const rows = [
  ...textIndex,
  ...djFiles,
  ...djSync,
  ...tagPropagation,
  ...tagEditing,
  ...scan,
  ...duplicates,
  ...transport,
  ...start,
  ...requests,
  ...myMusic,
  ...player,
  ...playlists,
  ...recordPools,
  ...analysis,
  djSyncInApplication,
  fullScan,
  hiddenSite,
];

const words = process.argv.slice(2).map((word) => word.toLowerCase());
const chosen = rows.filter(({ work }) => words.length === 0 || words.some((word) => work.toLowerCase().includes(word)));
if (chosen.length === 0)
  throw new Error(`No row has such a name. There are:\n${rows.map(({ work }) => work).join('\n')}`);

const bench = new Bench(resolve('dist', 'bench'));
const results: Result[] = [];
for (const row of chosen) {
  console.log(`${row.work}…`);
  results.push(await run(row));
}
await bench.end();
console.log(`\n${formatTable(results)}`);
process.exit();

async function run({ measure, ...row }: Row): Promise<Result> {
  const peakMemory = bench.watchMemory();
  try {
    const figure = await measure(bench);
    return { ...row, ...figure, memory: peakMemory() };
  } catch (error) {
    console.error(error);
    return { ...row, work: `${row.work} (failed)`, memory: peakMemory() };
  }
}
