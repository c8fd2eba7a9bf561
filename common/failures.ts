import type { ReasonKey } from './reasons';

/** Why something failed: a key of the table of reasons, and what belongs into the places of its text. */
export interface Reason {
  key: ReasonKey;
  values?: Record<string, string | number | Failure | Failure[]>;
}

/**
 * How answers and messages tell a failure: in English, and beside it the reason, from which the window takes the words of
 * its own language. Failures of which no table knows have their English words alone.
 */
export interface Failure {
  error: string;
  reason?: Reason;
}

/** How a request that changes something answers that it did not. */
export interface FailedAnswer extends Failure {
  success: false;
}

/** What the codes of the operating system and of the library's database mean for the user's files. */
const SYSTEM_CODES: [codes: string, meaning: ReasonKey][] = [
  ['EPERM EACCES EBUSY ETXTBSY SQLITE_BUSY SQLITE_LOCKED', 'locked'],
  ['ENOSPC EDQUOT SQLITE_FULL', 'disk-full'],
  ['EROFS SQLITE_READONLY', 'read-only'],
  ['SQLITE_CORRUPT SQLITE_NOTADB', 'damaged'],
];

/** What there is to tell of anything that was thrown, or answered. */
export function failureOf(failed: unknown): Failure {
  if (typeof failed !== 'object' || failed === null) return { error: String(failed) };
  const isError = failed instanceof Error;
  const { error = 'Unknown error', reason } = isError
    ? { error: failed.message || undefined, reason: reasonOf(failed) }
    : (failed as Partial<Failure>);
  return reason ? { error, reason } : { error };
}

/** Its English words alone, for the log. */
export const messageOf = (failed: unknown): string => failureOf(failed).error;

/** The way back, where a failure has crossed to another thread or to the window. */
export function errorOf({ error = 'Unknown error', reason }: Partial<Failure>): Error {
  return Object.assign(new Error(error), reason && { reason });
}

/** With words of its own for the log and for callers, where the window tells a more general reason. */
export const toldAs = (key: ReasonKey, words: string): Error => errorOf({ error: words, reason: { key } });

/** Knows a refusal wherever it was made: an error loses its class on the way between threads. */
export function isRefusal(error: unknown, ...keys: ReasonKey[]): boolean {
  const key = (error as { reason?: Reason } | undefined)?.reason?.key;
  return key !== undefined && (keys.length === 0 || keys.includes(key));
}

function reasonOf(error: Error): Reason | undefined {
  const { reason, code } = error as Error & { reason?: Reason; code?: unknown };
  if (reason?.key) return reason;
  // Some say more, as in "SQLITE_BUSY_SNAPSHOT".
  const [known] = /^(E[A-Z\d]+$|SQLITE_[A-Z]+)/.exec(String(code)) ?? [];
  if (!known) return undefined;
  const [, meaning] = SYSTEM_CODES.find(([codes]) => codes.split(' ').includes(known)) ?? [];
  if (meaning) return { key: meaning };
  return { key: known.startsWith('E') ? 'system-failure' : 'database-failure' };
}
