/*
 * Counts what filterCharts finds among three charts: "club" finds none, being a genre and in no
 * title, and "house" within Techno finds none, since both conditions must hold.
 */
import { expect, test } from 'vitest';
import { filterCharts } from './sample-charts';

const CHARTS = ['Deep House', 'House Party', 'Techno Now'].map((title, id) => {
  return { id, title, genre: id === 2 ? 'Techno' : 'Club', lastUpdated: 'today' };
});

test.each([
  ['', [], 3],
  ['HOUSE', [], 2],
  ['club', [], 0],
  ['', ['Techno', 'Club'], 3],
  ['house', ['Techno'], 0],
])('search "%s" in the genres %j finds %d charts', (search, genres, count) => {
  expect(filterCharts(CHARTS, search, genres)).toHaveLength(count);
});
