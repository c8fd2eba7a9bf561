/**
 * `npm run bench`: the figures that this application promises, measured on a library of 100,000 tracks.
 *
 * "Bare" is the same work by the shortest way there is, measured beside it: the limits that are a ratio hold on any
 * machine. "Longest hold" is how long the main event loop stood still; it should stay below 250 ms. Words after the
 * command choose the rows whose names hold one of them.
 */
import { rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { makeSample } from '../sample-library/make-sample';
import { Bench } from './bench';
import { myMusic } from './my-music';
import { requests } from './requests';
import type { Row } from './row';
import { fullScan, scan } from './scan';
import { start } from './start';
import { formatTable, type Result } from './table';
import { textIndex } from './text-index';
import { transport } from './transport';

const TRACKS = 100_000;
const rows = [...textIndex, ...scan, ...transport, ...start, ...requests, ...myMusic, fullScan];

const words = process.argv.slice(2);
const home = resolve('dist', 'bench');
rmSync(home, { recursive: true, force: true });
console.log(`Making a library of ${TRACKS} tracks…`);
await makeSample({ home, tracks: TRACKS, seed: 1 });
const bench = new Bench(home);
const results: Result[] = [];
for (const row of rows.filter(({ work }) => words.length === 0 || words.some((word) => work.includes(word)))) {
  console.log(`${row.work}…`);
  results.push(await run(row));
}
await bench.end();
console.log(`\n${formatTable(results)}`);
process.exit();

async function run({ work, limit, measure }: Row): Promise<Result> {
  try {
    const memory = bench.memory();
    memory?.resetPeaks();
    const figure = await measure(bench);
    return { work, limit, ...figure, memory: bench.memory()?.peaks() };
  } catch (error) {
    console.error(error);
    return { work: `${work} (failed)`, limit };
  }
}
