/** The ways in which tags spell a key, by its Camelot code. */
const WRITTEN_KEYS: Record<string, string> = {
  '1A': 'G#m, G♯m, G# Minor, G♯ Minor, G# min, G#min, Abm, A♭m, Ab Minor, A♭ Minor, Ab min, Abmin',
  '2A': 'Ebm, E♭m, Eb Minor, E♭ Minor, Eb min, Ebmin, D#m, D# Minor',
  '3A': 'Bbm, B♭m, Bb Minor, B♭ Minor, Bb min, Bbmin, A#m, A# Minor',
  '4A': 'Fm, F Minor, F min, Fmin',
  '5A': 'Cm, C Minor, C min, Cmin',
  '6A': 'Gm, G Minor, G min, Gmin',
  '7A': 'Dm, D Minor, D min, Dmin',
  '8A': 'Am, A Minor, A min, Amin',
  '9A': 'Em, E Minor, E min, Emin',
  '10A': 'Bm, B Minor, B min, Bmin',
  '11A': 'F#m, F♯m, F# Minor, F♯ Minor, F# min, F#min, Gbm, G♭m, Gb Minor, G♭ Minor',
  '12A': 'C#m, C♯m, C# Minor, C♯ Minor, C# min, C#min, Dbm, D♭m, Db Minor, D♭ Minor',
  '1B': 'B, B Major',
  '2B': 'F#, F♯, F# Major, F♯ Major, Gb, G♭, Gb Major, G♭ Major',
  '3B': 'Db, D♭, Db Major, D♭ Major, C#, C# Major',
  '4B': 'Ab, A♭, Ab Major, A♭ Major, G#, G# Major',
  '5B': 'Eb, E♭, Eb Major, E♭ Major, D#, D# Major',
  '6B': 'Bb, B♭, Bb Major, B♭ Major, A#, A# Major',
  '7B': 'F, F Major',
  '8B': 'C, C Major',
  '9B': 'G, G Major',
  '10B': 'D, D Major',
  '11B': 'A, A Major',
  '12B': 'E, E Major',
};

/** A fixed table: a spelling that is not in it is no key. */
export const KEY_TO_CAMELOT: ReadonlyMap<string, string> = new Map(
  Object.entries(WRITTEN_KEYS).flatMap(([code, spellings]) => spellings.split(', ').map((key) => [key, code] as const)),
);

/** From C upwards in semitones: the code in major, then in minor. */
const PITCH_CLASSES = [
  ['8B', '5A'],
  ['3B', '12A'],
  ['10B', '7A'],
  ['5B', '2A'],
  ['12B', '9A'],
  ['7B', '4A'],
  ['2B', '11A'],
  ['9B', '6A'],
  ['4B', '1A'],
  ['11B', '8A'],
  ['6B', '3A'],
  ['1B', '10A'],
] as const;

const COLORS = [
  '#7FE5A8',
  '#8FE85C',
  '#C8E85C',
  '#E8D85C',
  '#F5B85C',
  '#F58585',
  '#E85C9F',
  '#D85CC8',
  '#A87FE5',
  '#7FA8E5',
  '#5CB8E5',
  '#5DD9D2',
];
const NO_KEY_COLOR = '#999999';

/** A key as DJs compare it, "1A" to "12B". What is no known key comes back as it was written. */
export function toCamelotKey(key: string | null | undefined): string {
  const written = key?.trim() ?? '';
  return KEY_TO_CAMELOT.get(written) ?? written;
}

interface CamelotCode {
  number: number;
  /** Minor or major. */
  letter: 'A' | 'B';
}

/** A key as tags write it, "Am" or "08a", by its place on the wheel. */
export function parseCamelot(key: string | null | undefined): CamelotCode | null {
  const [, digits, letter] = /^(\d{1,2})([AB])$/i.exec(toCamelotKey(key)) ?? [];
  const number = Number(digits);
  if (!letter || number < 1 || number > 12) return null;
  return { number, letter: letter.toUpperCase() as 'A' | 'B' };
}

/** "8A" for every way to write it, null for what is no key. */
export function normalizeKeyToCamelot(key: string | null | undefined): string | null {
  const code = parseCamelot(key);
  return code && `${code.number}${code.letter}`;
}

/** Each number has its colour, for its minor and its major key. */
export function camelotKeyColor(code: string): string {
  const [, number] = /^(\d{1,2})[AB]$/.exec(code) ?? [];
  return COLORS[Number(number) - 1] ?? NO_KEY_COLOR;
}

/** The key of audio-feature data: a pitch class from 0 (C) to 11, mode 1 for major and 0 for minor. */
export function pitchClassToCamelot(pitchClass: number, mode: number): string | undefined {
  return mode === 0 || mode === 1 ? PITCH_CLASSES[pitchClass]?.[1 - mode] : undefined;
}
