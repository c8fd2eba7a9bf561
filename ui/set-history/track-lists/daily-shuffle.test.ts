/*
 * Checks that the shuffle follows the local calendar day and not the hour, keeps all items, and
 * matches its arithmetic exactly.
 */
import { expect, test } from 'vitest';
import { shuffleForToday } from './daily-shuffle';

test('the forgotten songs of a day stay the same until the next', () => {
  const songs = Array.from({ length: 40 }, (_, song) => song);
  // Date counts months from zero, so this is 5 March at eight in the morning.
  const monday = shuffleForToday(songs, new Date(2024, 2, 5, 8));
  expect(shuffleForToday(songs, new Date(2024, 2, 5, 23))).toEqual(monday);
  expect(shuffleForToday(songs, new Date(2024, 2, 6, 8))).not.toEqual(monday);
  expect(monday.toSorted((one, other) => one - other)).toEqual(songs);
});

test('a day gives the order that its number leads to', () => {
  // Worked out by hand: the places drawn for 20240305 are 0, 2 and 1.
  expect(shuffleForToday(['a', 'b', 'c', 'd'], new Date(2024, 2, 5))).toEqual(['d', 'b', 'c', 'a']);
});
