import type { Database } from 'better-sqlite3';

/** All spellings of a key, at the place of the number that Serato gives it. */
const KEYS = [
  ['G#m', 'Abm', '1A'],
  ['Ebm', '2A'],
  ['Bbm', '3A'],
  ['Fm', '4A'],
  ['Cm', '5A'],
  ['Gm', '6A'],
  ['Dm', 'Dmin', '7A'],
  ['Am', '8A'],
  ['Em', '9A'],
  ['Bm', '10A'],
  ['F#m', 'Gbm', '11A'],
  ['C#m', 'Dbm', '12A'],
  ['B', '1B'],
  ['Gb', 'F#', '2B'],
  ['Db', 'C#', '3B'],
  ['Ab', 'G#', '4B'],
  ['Eb', 'D#', '5B'],
  ['Bb', 'A#', '6B'],
  ['F', '7B'],
  ['C', '8B'],
  ['G', '9B'],
  ['D', '10B'],
  ['A', '11B'],
  ['E', '12B'],
];
const KEY_STRING_TO_TYPE = new Map<unknown, number>(
  KEYS.flatMap((texts, type) => texts.map((text): [string, number] => [text, type])),
);

/** Gives a connection the functions that Serato's own triggers and indexes call when a track changes. */
export function addSeratoFunctions(connection: Database): void {
  const options = { deterministic: true };
  connection.function('serato_str_norm', options, (value) =>
    typeof value === 'string'
      ? value
          .normalize('NFD')
          .replace(/[\u0300-\u036f]/g, '')
          .toLowerCase()
      : value,
  );
  connection.function('serato_raw_key_string_to_key_type', options, (value) => KEY_STRING_TO_TYPE.get(value) ?? -1);
}
