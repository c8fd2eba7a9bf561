import type { Bench } from './bench';

export interface Figure {
  milliseconds: number;
  /** The same work by the shortest way there is, measured beside it. */
  bare?: number;
  /** The longest time that the main event loop stood still meanwhile. */
  longestHold?: number;
  /** What came of the work, where that is not a matter of course. */
  outcome?: string;
}

/** What the figure may be at most: a time, or so many times the figure of the bare way. */
export type Limit = { milliseconds: number } | { timesBare: number };

/** One line of the table. */
export interface Row {
  work: string;
  limit?: Limit;
  /** Megabytes that all processes together may take, if more than usual. */
  memoryLimit?: number;
  measure(bench: Bench): Promise<Figure>;
}
