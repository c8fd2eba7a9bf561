/*
 * Checks how the query string of an address becomes a search or a filter, by running readLink over
 * a table of addresses and the state expected from each.
 */
import { expect, it } from 'vitest';
import type { SerializedTrack } from '../../../common/library';
import { readLink } from './linked-tracks';
import { ALL_TRACKS } from './shown-tracks';
import { EVERYTHING } from './track-filters';

/**
 * The second track has no title, so its link must fall back to the file name.
 */
const tracks = [
  { id: 7, filePath: '/Music/echo.mp3', tags: { title: 'Echo' } },
  { id: 9, filePath: '/Music/untitled.mp3', tags: {} },
] as SerializedTrack[];

// The first row shows a track winning over a filter. Others cover an unknown track, a format put
// into lower case, a value dropped by a filter that takes none, and a format that means nothing
// without its filter.
it.each([
  ['trackId=7&filter=missingBpm', { ...ALL_TRACKS, searchQuery: 'Echo' }],
  ['trackId=9', { ...ALL_TRACKS, searchQuery: 'untitled.mp3' }],
  ['trackId=8', undefined],
  ['key=8A', { ...ALL_TRACKS, choice: { ...EVERYTHING, filter: 'byKey', value: '8A' } }],
  ['filter=byGenre&value=House', { ...ALL_TRACKS, choice: { ...EVERYTHING, filter: 'byGenre', value: 'House' } }],
  ['filter=fileFormat&format=FLAC', { ...ALL_TRACKS, choice: { ...EVERYTHING, fileTypes: ['flac'] } }],
  ['filter=missingBpm&value=1', { ...ALL_TRACKS, choice: { ...EVERYTHING, filter: 'missingBpm' } }],
  ['filter=suggestions', { ...ALL_TRACKS, suggestionFilter: 'all' }],
  ['format=flac', undefined],
])('%s', (address, expected) => {
  expect(readLink(new URLSearchParams(address), tracks)).toEqual(expected);
});
