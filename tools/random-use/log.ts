import { DAMAGED } from '../sample-library/new-music';

/** The user brought damaged files in, so nobody wonders that they cannot be read. */
export const isDamaged = (line: string) => DAMAGED.some(({ name }) => line.includes(name));

/**
 * What is refused in plain words is no fault: a drive was pulled, a site broke off, a song was moved by hand, or something
 * is done already.
 */
const isRefusal = (line: string) =>
  /is not connected$|was interrupted — try again\.|No other copy of this song is left: |Kept file is missing: |Scan already in progress$/.test(
    line,
  );

/** Reads an application's log on from where it stopped. */
export class LogWatch {
  private read = 0;
  private readonly warnings = new Map<string, number>();

  /** The errors that have come since the last look. */
  errors(log: string): string[] {
    const lines = log.slice(this.read).split('\n');
    this.read = log.length;
    for (const line of lines.filter((each) => each.includes('[warn]'))) {
      // Without its times, numbers and paths, a warning is the same each time.
      const kind = line.replace(/^\[.*?\] /, '').replace(/\/.*|\d+/g, '…');
      this.warnings.set(kind, (this.warnings.get(kind) ?? 0) + 1);
    }
    return lines.filter((line) => /\[error\]|\[FATAL\]|Warning:/.test(line) && !isDamaged(line) && !isRefusal(line));
  }

  /** Each kind of warning so far, with its number. */
  summary(): string[] {
    return [...this.warnings].map(([kind, count]) => `${count} × ${kind}`);
  }
}
