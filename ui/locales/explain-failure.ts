import { type Failure, failureOf } from '../../common/failures';
import { FILE_NOT_FOUND } from '../../common/tags';
import reasons from './en/reasons';
import type { MessageKey } from './locale';

type Reason = keyof typeof reasons;
type Text = (key: MessageKey, values?: Record<string, string | number>) => string;

/** The first word of what the system says, and what it means for the user's files. */
const SYSTEM_CODES: [codes: string, meaning: Reason][] = [
  ['EPERM EACCES EBUSY ETXTBSY', 'reason.locked'],
  ['ENOSPC EDQUOT', 'reason.disk-full'],
  ['EROFS', 'reason.read-only'],
];

/** What SQLite says when the library has no more room. */
const LIBRARY_FULL = 'database or disk is full';
/** What our own code says of files that are not what they should be. */
const DAMAGED = /no sound|damaged|unknown kind|of this kind|This is no|file ended/;

const PATTERNS = Object.entries(reasons)
  .filter(([key]) => key !== 'reason.several')
  .sort(([one], [other]) => Number(one === 'reason.about') - Number(other === 'reason.about'))
  .map(([key, english]) => [key as Reason, toPattern(english)] as const);

/**
 * Says in the window's language why something failed, whether it was thrown or answered. What no table of reasons holds
 * stays in its English words.
 */
export function explainFailure(failure: Partial<Failure> | Error | string, text: Text): string {
  const { error, reason } = failureOf(failure);
  if (!reason) return explainWords(error, text);
  const values = Object.entries(reason.values ?? {}).map(([place, value]) => [place, explainValue(value, text)]);
  return text(`reason.${reason.key}`, Object.fromEntries(values));
}

function explainValue(value: string | number | Failure | Failure[], text: Text): string | number {
  if (Array.isArray(value)) return value.map((failure) => explainFailure(failure, text)).join('; ');
  return typeof value === 'object' ? explainFailure(value, text) : value;
}

function explainWords(message: string, text: Text): string {
  return message
    .split(/(\n|; )/)
    .map((reason) => explain(reason, text))
    .join('');
}

function explain(message: string, text: Text): string {
  if (message === FILE_NOT_FOUND) return text('file-missing');
  const [, code] = /^(?:Error: )?(E[A-Z]{2,}): /.exec(message) ?? [];
  if (code) {
    const known = SYSTEM_CODES.find(([codes]) => codes.split(' ').includes(code));
    return text(known?.[1] ?? 'reason.system-failure');
  }
  if (message === LIBRARY_FULL) return text('reason.disk-full');
  for (const [key, pattern] of PATTERNS) {
    const match = pattern.exec(message);
    if (!match) continue;
    const { reason = '', ...values } = match.groups ?? {};
    return text(key, { ...values, reason: reason && explain(reason, text) });
  }
  return DAMAGED.test(message) ? text('reason.damaged') : message;
}

/** From "{name} could not be added: {reason}". Only what stands at the end can hold a colon of its own. */
function toPattern(english: string): RegExp {
  const source = english
    .replace(/[.*+?()|[\]\\^$]/g, '\\$&')
    .replace(/\{(\w+)\}$/, '(?<$1>.+)')
    .replace(/\{(\w+)\}/g, '(?<$1>(?:(?!: ).)*?\\S)');
  return new RegExp(`^${source}$`);
}
