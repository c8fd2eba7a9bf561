/*
 * Checks which rows the search index marks, as a 1 or 0 for each row in the order of the items.
 * Words are looked for in the joined column texts, and a row needs all of them.
 */
import { expect, it } from 'vitest';
import { createSearchHelperColumn, type TableColumn } from './columns';
import { SearchIndex, searchTextOf } from './search-index';

interface Track {
  title: string;
  bpm?: number;
}
/**
 * The letter 夏 puts the second row in the block for wide texts, so results have to come together
 * from both kinds of block.
 */
const tracks: Track[] = [{ title: 'Punk music by Daft' }, { title: 'Around 夏', bpm: 128 }, { title: 'Daft' }];
const columns: TableColumn<Track>[] = [
  { id: 'title', header: 'Title', value: ({ title }) => title },
  { id: 'bpm', header: 'BPM', value: ({ bpm }) => bpm },
];

it.each([
  [['DAFT'], [1, 0, 1]],
  [
    ['aft', 'pun'],
    [1, 0, 0],
  ],
  [
    ['daft', '', 'punk', ''],
    [1, 0, 0],
  ],
  [['by daft'], [1, 0, 0]],
  [['12'], [0, 1, 0]],
  [['undefined'], [0, 0, 0]],
  [[''], [1, 1, 1]],
])('marks the rows that hold %j in their columns, also where the first row has none', (words, found) => {
  const index = new SearchIndex(tracks, searchTextOf(columns));
  // Reads two of the three rows ahead; the first search has to read the last one itself.
  index.prepare(2);
  expect([...index.find(words)]).toEqual(found);
  // A second search finds nothing left to read and must give the same answer from the blocks
  // already built.
  expect([...index.find(words)]).toEqual(found);
});

it.each([['cafe'], ['caf\u00e9'], ['DONT'], ['don\u2019t']])('finds %s, however it is spelled', (word) => {
  const index = new SearchIndex([{ title: 'Cafe\u0301 Don\u2019t.flac' }], searchTextOf(columns));
  expect([...index.find([word])]).toEqual([1]);
});

it('looks through the search column alone when there is one', () => {
  const withHelper = [createSearchHelperColumn<Track>(({ title }) => title), ...columns];
  expect([...new SearchIndex(tracks, searchTextOf(withHelper)).find(['128'])]).toEqual([0, 0, 0]);
});
