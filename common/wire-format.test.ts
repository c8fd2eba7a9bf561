/*
 * Sends values through `encode` and `revive` as a message between the processes would go, and
 * expects the same values at the far end. It also holds plain data to bare JSON without marks, and
 * checks which values are refused.
 */
import { describe, expect, it } from 'vitest';
import { encode, revive } from './wire-format';

/** Everything that a page and the main process send each other goes through text and back. */
function cross(value: unknown): unknown {
  // The marks go through text as well. Without any they stay undefined, which `JSON.parse` could
  // not read.
  const { json, marks } = encode(value);
  return revive(JSON.parse(json), marks && JSON.parse(JSON.stringify(marks)));
}

describe('values on their way between the processes', () => {
  it.each<[string, unknown]>([
    ['plain data', { id: 1, title: 'Größe — 大', tags: ['a', null, true], nested: { deep: [[1.5]] } }],
    ['dates', { addedAt: new Date('2025-03-07T09:04:05.123Z'), list: [new Date(0)] }],
    ['an invalid date', new Date(Number.NaN)],
    ['undefined in a record', { genre: undefined, title: 'kept' }],
    ['undefined between arguments', [undefined, { limit: 5 }, undefined]],
    ['nothing at all', undefined],
    ['numbers that JSON lacks', [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY, Number.NaN]],
    ['bytes, beside their neighbours', { png: new Uint8Array([0, 127, 128, 255]), size: 4, at: new Date(5) }],
    ['a long byte array', new Uint8Array(100_000).map((_, index) => index * 7)],
  ])('keeps %s', (_name, value) => {
    // `toEqual` would let a lost `genre: undefined` pass; the strict form tells a missing key from
    // an undefined one.
    expect(cross(value)).toStrictEqual(value);
  });

  it('takes a buffer for the bytes it is', () => {
    expect(cross([Buffer.from('abc')])).toStrictEqual([new Uint8Array([97, 98, 99])]);
  });

  it('adds nothing to plain data', () => {
    expect(encode({ a: [1, 'b'] })).toEqual({ json: '{"a":[1,"b"]}' });
  });

  it('refuses what would arrive as something else', () => {
    // Left to itself, JSON would drop the function and turn the map into `{}`.
    for (const value of [() => 1, new Map([[1, 2]]), 5n]) expect(() => encode({ value })).toThrow(TypeError);
  });
});
