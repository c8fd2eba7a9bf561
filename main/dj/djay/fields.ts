/** The fields of a record that somebody else has written. They are called this way or that, and hold anything. */
export type Fields = Record<string, unknown>;

/** Bytes, dates and references of an archive are no records. */
export function isFields(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
}

/** The value of the first of these fields that has one which will do. An exact name comes before other spellings of it. */
export function findField<Value = unknown>(
  fields: Fields,
  names: string[],
  willDo: (value: unknown) => value is Value = isPresent as never,
): Value | undefined {
  for (const name of names) {
    const exact = fields[name];
    if (willDo(exact)) return exact;
    const spelling = Object.keys(fields).find(
      (other) => other.toLowerCase() === name.toLowerCase() && willDo(fields[other]),
    );
    if (spelling !== undefined) return fields[spelling] as Value;
  }
  return undefined;
}

const isPresent = (value: unknown) => value !== null && value !== undefined;
export const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';
export const isNumber = (value: unknown): value is number => Number.isFinite(value);
export const isList = (value: unknown): value is unknown[] => Array.isArray(value);

/** djay's ways to say yes. */
export const isTrue = (value: unknown): boolean => value === true || value === 1;
