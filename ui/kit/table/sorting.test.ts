/*
 * Checks the comparisons by sorting short lists, and then the column order that is built on them.
 * That order returns positions in the given array, not ids.
 */
import { describe, expect, it } from 'vitest';
import { type Comparison, compareCamelotKeys, compareNumeric, naturalCompare, ValueOrder } from './sorting';

it.each<[string, Comparison, unknown[]]>([
  ['numbers in texts by their value', naturalCompare, ['Track 2', 'Track 10', 'Track 100']],
  ['texts without regard to case and accents', naturalCompare, ['-', 'ábaco', 'Abba', 'ABC', 'pan', 'Über', 'Uma']],
  ['blanks at the ends aside', naturalCompare, ['', ' Abba ', 'ABC', '  Bach', 'Cher']],
  ['what is no number first', compareNumeric, ['-', 0, 9.5, '12', 128]],
  ['Camelot keys by number, then letter', compareCamelotKeys, ['-', 'Atonal', '2A', '8A', '8B', '10B']],
])('puts %s', (_name, compare, expected) => {
  // Starting from the reverse makes the sort move everything. As it is stable, two neighbours that
  // compared as equal would stay reversed and fail.
  expect(expected.toReversed().sort(compare)).toEqual(expected);
});

describe('the order of a column', () => {
  interface Track {
    id: number;
    title?: string;
  }
  const tracks: Track[] = ['Moon', 'Echo', 'moon', 'Track 10', 'Moon'].map((title, id) => ({ id, title }));

  it('keeps equal rows in the order they came in, in both directions', () => {
    const order = new ValueOrder<Track>(({ title }) => title, naturalCompare);
    // Echo has rank 0, both spellings of Moon rank 1, Track 10 rank 3. With rank times 5 plus
    // position the keys are 5, 1, 7, 18 and 9, which sorted give these positions.
    expect(order.sort(tracks, false)).toEqual([1, 0, 2, 4, 3]);
    expect(order.sort(tracks, true)).toEqual([3, 0, 2, 4, 1]);
  });

  it('begins with the rows that have no value', () => {
    const order = new ValueOrder<Track>(({ title }) => title, naturalCompare);
    expect(order.sort([...tracks, { id: 5 }], false)[0]).toBe(5);
  });

  it('puts values that come later in their place, and rows that are left alone in the old one', () => {
    const order = new ValueOrder<Track>(({ title }) => title, naturalCompare);
    // Reads Moon, Echo and moon only. The new array below is then read from its start, while
    // values already met keep their numbers.
    order.prepare(tracks, 3);
    const later = [{ id: 9, title: 'Track 9' }, ...tracks.slice(1)];
    expect(order.sort(later, false)).toEqual([1, 2, 4, 0, 3]);
  });
});
