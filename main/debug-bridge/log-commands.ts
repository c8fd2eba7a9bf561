/*
 * Answers from two stores: `get` filters the lines captured in memory, `getFile` reads the end of
 * the log file on disk.
 */
import { readFile } from 'node:fs/promises';
import { logger } from '../logger';
import { type Command, invalidParams, toLimit } from './command';

const HIGHEST = 2000;

export const logCommands: Record<string, Command> = {
  get({ limit = 100, source, level, since, pattern }, { log }) {
    // Text such as "50" passes, while 0.5, null and words are refused. Too high a number is not an
    // error: 5000 is lowered to 2000 below.
    if (!(Number(limit) >= 1 && Number.isFinite(Number(limit)))) {
      throw invalidParams(`limit must be a positive integer (max ${HIGHEST}) when provided`);
    }
    const entries = log.getEntries({
      limit: toLimit(limit, 100, HIGHEST),
      source: chosen(source),
      level: chosen(level),
      since,
      pattern,
    });
    return { entries, count: entries.length };
  },

  /** The last lines of the log file: also those from before the bridge was there. */
  async getFile({ lines }) {
    const text = await readFile(logger.getLogPath(), 'utf8');
    // The line break at the end would otherwise count as an empty last line.
    const last = text
      .trimEnd()
      .split('\n')
      .slice(-toLimit(lines, 100, 5000));
    return { lines: last, count: last.length };
  },
};

/**
 * "all" means the same as no choice.
 */
function chosen(value: unknown): string | undefined {
  return typeof value === 'string' && value !== 'all' ? value : undefined;
}
