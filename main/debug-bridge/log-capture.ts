/*
 * Collects log lines from two sources, the main process's logger and the window's console, into
 * one list in order of arrival. Each new entry is stored and then handed to the callback, so a
 * listener can follow live while `getEntries` looks back. Both subscriptions last until `stop`;
 * the entries stay readable afterwards.
 */
import type { ShellWindow, Unsubscribe } from '../../platform/desktop-shell';
import { inWords } from '../in-words';
import { type LogLevel, logger } from '../logger';

interface BridgeLogEntry {
  timestamp: string;
  level: LogLevel;
  source: 'main' | 'renderer';
  message: string;
}

interface LogFilter {
  source?: string;
  level?: string;
  since?: unknown;
  pattern?: unknown;
  limit?: number;
}

/**
 * Entries of both sources count together; the 2001st pushes out the oldest.
 */
const RING_SIZE = 2000;

/** Keeps the latest lines of the main process and of the window's console. */
export class LogCapture {
  readonly #entries: BridgeLogEntry[] = [];
  readonly #subscriptions: Unsubscribe[];
  readonly #onEntry: (entry: BridgeLogEntry) => void;

  constructor(window: ShellWindow, onEntry: (entry: BridgeLogEntry) => void) {
    this.#onEntry = onEntry;
    this.#subscriptions = [
      logger.observe((level, args) => this.#addEntry(level, 'main', args.map(formatLogArg).join(' '))),
      window.on('console', ({ level, text }) => this.#addEntry(level, 'renderer', text)),
    ];
  }

  /** The newest entries that fit the filter, oldest first. What makes no sense in a filter is ignored. */
  getEntries({ source, level, since, pattern, limit = 100 }: LogFilter): BridgeLogEntry[] {
    // A missing or unreadable date gives NaN, which switches this filter off below.
    const start = Date.parse(String(since));
    const expression = toExpression(pattern);
    // The limit is applied last, so it counts fitting entries only. It must be at least 1, because
    // `slice(-0)` would return them all.
    return this.#entries
      .filter((entry) => !source || entry.source === source)
      .filter((entry) => !level || entry.level === level)
      .filter((entry) => Number.isNaN(start) || Date.parse(entry.timestamp) >= start)
      .filter((entry) => !expression || expression.test(entry.message))
      .slice(-limit);
  }

  stop(): void {
    for (const unsubscribe of this.#subscriptions) unsubscribe();
  }

  #addEntry(level: LogLevel, source: BridgeLogEntry['source'], message: string): void {
    const entry = { timestamp: new Date().toISOString(), level, source, message };
    this.#entries.push(entry);
    if (this.#entries.length > RING_SIZE) this.#entries.shift();
    this.#onEntry(entry);
  }
}

/**
 * Undefined means no filtering, also for a pattern that is too long or not valid. Without the
 * global flag the expression keeps no position from one entry to the next.
 */
function toExpression(pattern: unknown): RegExp | undefined {
  if (typeof pattern !== 'string' || !pattern || pattern.length > 200) return undefined;
  try {
    return new RegExp(pattern, 'i');
  } catch {
    return undefined;
  }
}

function formatLogArg(value: unknown): string {
  return value instanceof Error ? (value.stack ?? `${value.name}: ${value.message}`) : inWords(value);
}
