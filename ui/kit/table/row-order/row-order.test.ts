/*
 * Checks the two ways of working out a new row order, by a target row and by a place counted from
 * 1, each against the full list of ids.
 */
import { expect, test } from 'vitest';
import { droppedBeside, movedTo } from './row-order';

const rows = [1, 2, 3, 4, 5].map((id) => ({ id }));

test('a row goes beside its target, and rows that a filter hides keep their places', () => {
  // Shown are 1, 3 and 5.
  expect(droppedBeside(rows, 1, 3, true)).toEqual([2, 3, 1, 4, 5]);
  expect(droppedBeside(rows, 5, 3, false)).toEqual([1, 2, 5, 3, 4]);
  // Sorted backwards, 5 stands first: it is dragged down onto 2.
  expect(droppedBeside(rows, 5, 2, true)).toEqual([1, 2, 5, 3, 4]);
  expect(droppedBeside(rows, 3, 3, true)).toEqual([1, 2, 3, 4, 5]);
});

test('a row goes to a place of the whole list', () => {
  expect(movedTo(rows, 1, 3)).toEqual([2, 3, 1, 4, 5]);
  expect(movedTo(rows, 4, 1)).toEqual([4, 1, 2, 3, 5]);
  // Without 2 the list has four ids, so place 5 inserts at index 4, its end.
  expect(movedTo(rows, 2, 5)).toEqual([1, 3, 4, 5, 2]);
});
