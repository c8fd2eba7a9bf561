/*
 * Checks the search of the table from end to end over two rows: the text of each row is put
 * together from the columns, and the matcher then tests it. The first table runs with a search
 * column before the plain ones, the second with the plain ones alone.
 */
import { expect, it } from 'vitest';
import { createSearchHelperColumn, type TableColumn } from './columns';
import { matcher, searchTextOf } from './filtering';

interface Track {
  title: string;
  bpm?: number;
}
const tracks: Track[] = [{ title: 'Punk music by Daft' }, { title: 'Around', bpm: 128 }];
const plain: TableColumn<Track>[] = [
  { id: 'title', header: 'Title', value: ({ title }) => title },
  { id: 'bpm', header: 'BPM', value: ({ bpm }) => bpm },
];

function search(columns: TableColumn<Track>[], query: string) {
  const textOf = searchTextOf(columns);
  // Only the very array `plain` is searched as one phrase; another list counts words singly. "daft
  // punk " then splits into "daft", "", "punk" and "", and the empty ones are held by every text.
  const matches = matcher(query, columns !== plain);
  return tracks.filter((track) => matches(textOf(track))).map(({ title }) => title);
}

it.each([
  ['DAFT', ['Punk music by Daft']],
  ['aft pun', ['Punk music by Daft']],
  ['daft  punk ', ['Punk music by Daft']],
  ['daft funk', []],
  ['128', []],
])('with a search column looks for each word of "%s" in its text alone', (query, found) => {
  expect(search([createSearchHelperColumn(({ title }) => title), ...plain], query)).toEqual(found);
});

it.each([
  ['by daft', ['Punk music by Daft']],
  ['daft punk', []],
  ['12', ['Around']],
  ['undefined', []],
])('without one looks for "%s" as it stands in every column, the first row empty or not', (query, found) => {
  expect(search(plain, query)).toEqual(found);
});
