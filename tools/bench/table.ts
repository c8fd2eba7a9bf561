/*
 * Lays out the results as a text table with padded columns. `COLUMNS` holds a title and a cell
 * function for each column, and `formatTable` applies them to each result. Figures above their
 * limit get an exclamation mark, and missing ones leave the cell empty.
 */
import { describeMemory, type MemoryByProcess, totalOf } from '../process-memory';
import type { Figure, Row } from './row';

/**
 * The figures are optional, so a row without a measurement can still be shown.
 */
export interface Result extends Partial<Figure>, Omit<Row, 'measure'> {
  memory?: MemoryByProcess;
}

/** Nobody waits longer for the main process. */
const LONGEST_HOLD = 250;
/** For all processes together, in megabytes. */
const MEMORY_LIMIT = 1500;

const COLUMNS: [title: string, cell: (result: Result) => string | undefined][] = [
  ['Work', ({ work }) => work],
  ['Time', (result) => mark(inMilliseconds(result.milliseconds), isTooSlow(result))],
  ['Bare', ({ bare }) => inMilliseconds(bare)],
  ['Ratio', ({ milliseconds, bare }) => (milliseconds && bare ? inTimes(milliseconds / bare) : undefined)],
  ['Limit', ({ limit }) => limit && ('timesBare' in limit ? inTimes(limit.timesBare) : `${limit.milliseconds} ms`)],
  ['Longest hold', ({ longestHold = 0 }) => mark(inMilliseconds(longestHold || undefined), longestHold > LONGEST_HOLD)],
  ['Outcome', ({ outcome }) => outcome],
  [
    'Peak memory (MB)',
    ({ memory, memoryLimit = MEMORY_LIMIT }) =>
      memory && mark(`${describeMemory(memory)} of ${memoryLimit}`, totalOf(memory) > memoryLimit),
  ],
];

export function formatTable(results: Result[]): string {
  const cells = results.map((result) => COLUMNS.map(([, cell]) => cell(result) ?? ''));
  const lines = [COLUMNS.map(([title]) => title), ...cells];
  // The titles count too, so a column is at least as wide as its title.
  const widths = COLUMNS.map((_, column) => Math.max(...lines.map((line) => line[column]?.length ?? 0)));
  const [titles = '', ...rows] = lines.map(
    (line) => `| ${line.map((cell, column) => cell.padEnd(widths[column] ?? 0)).join(' | ')} |`,
  );
  return [titles, `| ${widths.map((width) => '-'.repeat(width)).join(' | ')} |`, ...rows].join('\n');
}

/**
 * Exactly at the limit is not too slow: 400 ms against 200 ms passes a limit of 2, 450 ms does
 * not. Without a bare figure the ratio is `NaN`, and the comparison is false.
 */
function isTooSlow({ limit, milliseconds = 0, bare = Number.NaN }: Result): boolean {
  if (!limit) return false;
  return 'timesBare' in limit ? milliseconds / bare > limit.timesBare : milliseconds > limit.milliseconds;
}

function mark(text: string | undefined, isTooMuch: boolean): string | undefined {
  return isTooMuch ? `${text} !` : text;
}

/**
 * Small values keep one decimal: 3.24 becomes `3.2 ms`, 412.6 becomes `413 ms`.
 */
function inMilliseconds(value: number | undefined): string | undefined {
  return value === undefined ? undefined : `${value < 10 ? value.toFixed(1) : Math.round(value)} ms`;
}

function inTimes(value: number): string {
  return `${value.toFixed(2)} ×`;
}
