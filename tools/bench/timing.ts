import { monitorEventLoopDelay } from 'node:perf_hooks';
import type { Figure } from './row';

/** The time of one run. */
export async function time(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** The middle of several runs, so that one hiccup of the machine does not count. */
export async function medianTime(runs: number, work: () => unknown): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) times.push(await time(work));
  return median(times);
}

export function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}

/** The middle of several runs, with the longest hold of all. */
export function medianFigure(figures: Figure[]): Figure {
  return {
    milliseconds: median(figures.map(({ milliseconds }) => milliseconds)),
    bare: median(figures.flatMap(({ bare }) => bare ?? [])) || undefined,
    longestHold: Math.max(...figures.map(({ longestHold = 0 }) => longestHold)),
  };
}

/** For a part of the main process that runs in the benchmark's own process. */
export async function timeHere(work: () => Promise<unknown>): Promise<Figure> {
  const interval = 1;
  const delays = monitorEventLoopDelay({ resolution: interval });
  delays.enable();
  const milliseconds = await time(work);
  delays.disable();
  return { milliseconds, longestHold: delays.max / 1e6 - interval };
}
