import { type Failure, failureOf, type Reason } from './failures';
import { type ReasonKey, reasons } from './reasons';

type Places<Text> = Text extends `${string}{${infer Place}}${infer Rest}` ? Place | Places<Rest> : never;
/** A value can be a failure itself, or several. */
type Value = string | number | Error | Partial<Failure> | Failure[];
type Details<Key extends ReasonKey> = [Places<(typeof reasons)[Key]>] extends [never]
  ? [values?: Record<string, never>, options?: ErrorOptions]
  : [values: Record<Places<(typeof reasons)[Key]>, Value>, options?: ErrorOptions];

/** The reasons that need no values. */
export type PlainReasonKey = {
  [Key in ReasonKey]: [Places<(typeof reasons)[Key]>] extends [never] ? Key : never;
}[ReasonKey];

/**
 * A failure whose reason the user is told, by a key of the table of reasons: `new Refusal('drive-away', { path })`. Its
 * message has the English words. Ask `isRefusal` for its key, not for its class, which is lost between threads.
 */
export class Refusal<Key extends ReasonKey = ReasonKey> extends Error {
  readonly reason: Reason;

  constructor(key: Key, ...[values = {}, options]: Details<Key>) {
    const told = Object.entries<Value>(values).map(([place, value]) => [place, tell(value)] as const);
    const cause = Object.values<Value>(values).find((value) => value instanceof Error);
    super(inEnglish(reasons[key], new Map(told)), cause ? { cause, ...options } : options);
    this.reason = told.length > 0 ? { key, values: Object.fromEntries(told) } : { key };
  }
}

function tell(value: Value): string | number | Failure | Failure[] {
  if (Array.isArray(value)) return value.map(failureOf);
  return typeof value === 'object' ? failureOf(value) : value;
}

function inEnglish(text: string, values: Map<string, ReturnType<typeof tell>>): string {
  return text.replace(/\{(\w+)\}/g, (_place, name) => {
    const value = values.get(name) ?? '';
    if (Array.isArray(value)) return value.map(({ error }) => error).join('; ');
    return typeof value === 'object' ? value.error : String(value);
  });
}
