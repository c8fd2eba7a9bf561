/*
 * Pins down which drops acceptDrop passes on and which it answers with undefined, in single and in
 * multiple mode.
 */
import { expect, test } from 'vitest';
import { acceptDrop } from './drop-zone';

test('a drop counts once, and adds up only where several are wanted', () => {
  expect(acceptDrop(['a'], ['a'], false)).toBeUndefined();
  expect(acceptDrop(['a'], ['b'], false)).toEqual(['b']);
  expect(acceptDrop(['a', 'b'], ['b', 'c'], true)).toEqual(['a', 'b', 'c']);
  expect(acceptDrop(['a', 'b'], ['b'], true)).toBeUndefined();
});
