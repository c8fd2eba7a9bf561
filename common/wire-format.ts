import { fromBase64, toBase64 } from './base64';

/**
 * How values cross between the main process and a page. They travel as JSON text; beside it goes a map of the places
 * whose value JSON cannot carry. Most messages have none, and cost no more than JSON itself.
 */

/** D a date, U undefined, + and - the infinities, N not a number, B bytes. */
type Mark = 'D' | 'U' | '+' | '-' | 'N' | 'B';
export type Marks = Mark | { [key: string]: Marks };

interface Encoded {
  json: string;
  marks?: Marks;
}

export function encode(value: unknown): Encoded {
  const marks = findMarks(value);
  if (marks === undefined) return { json: JSON.stringify(value) };
  // Nothing else needs the help of a function, which slows down the writing of long lists.
  return { json: JSON.stringify(value, holdsBytes(marks) ? writeBytes : undefined) ?? 'null', marks };
}

function holdsBytes(marks: Marks): boolean {
  return typeof marks === 'string' ? marks === 'B' : Object.values(marks).some(holdsBytes);
}

/** Gives the marked places of a parsed text their own values back. */
export function revive(parsed: unknown, marks: Marks | undefined): unknown {
  if (marks === undefined) return parsed;
  if (typeof marks === 'string') return reviveOne(parsed, marks);
  const holder = parsed as Record<string, unknown>;
  for (const [key, mark] of Object.entries(marks)) holder[key] = revive(holder[key], mark);
  return holder;
}

function findMarks(value: unknown): Marks | undefined {
  if (typeof value === 'string' || typeof value === 'boolean' || value === null) return undefined;
  if (typeof value === 'number') return Number.isFinite(value) ? undefined : markOfNumber(value);
  if (value === undefined) return 'U';
  if (typeof value !== 'object') throw new TypeError(`A ${typeof value} cannot cross between the processes.`);
  if (value instanceof Date) return 'D';
  if (value instanceof Uint8Array) return 'B';
  if (value instanceof Map || value instanceof Set || ArrayBuffer.isView(value) || value instanceof ArrayBuffer) {
    throw new TypeError(`A ${value.constructor.name} cannot cross between the processes.`);
  }
  return findMarksWithin(value as Record<string, unknown>);
}

function findMarksWithin(holder: Record<string, unknown>): Marks | undefined {
  let marks: Record<string, Marks> | undefined;
  for (const key of Object.keys(holder)) {
    const mark = findMarks(holder[key]);
    if (mark === undefined) continue;
    marks ??= {};
    marks[key] = mark;
  }
  return marks;
}

function markOfNumber(value: number): Mark {
  if (Number.isNaN(value)) return 'N';
  return value > 0 ? '+' : '-';
}

/** Looks at the holder, because a buffer has turned itself into a record by the time it is passed in. */
function writeBytes(this: Record<string, unknown>, key: string, value: unknown): unknown {
  const original = this[key];
  return original instanceof Uint8Array ? toBase64(original) : value;
}

function reviveOne(value: unknown, mark: Mark): unknown {
  if (mark === 'D') return new Date(value === null ? Number.NaN : (value as string));
  if (mark === 'B') return fromBase64(value as string);
  if (mark === 'U') return undefined;
  if (mark === 'N') return Number.NaN;
  return mark === '+' ? Number.POSITIVE_INFINITY : Number.NEGATIVE_INFINITY;
}
