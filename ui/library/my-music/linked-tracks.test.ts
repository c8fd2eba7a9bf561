import { expect, it } from 'vitest';
import type { SerializedTrack } from '../../../common/library';
import { readLink } from './linked-tracks';
import { EVERYTHING } from './track-filters';

const tracks = [{ id: 7, tags: { title: 'Echo' } }] as SerializedTrack[];

it.each([
  ['trackId=7&filter=missingBpm', { search: 'Echo' }],
  ['trackId=8', {}],
  ['key=8A', { choice: { ...EVERYTHING, filter: 'byKey', value: '8A' } }],
  ['filter=byGenre&value=House', { choice: { ...EVERYTHING, filter: 'byGenre', value: 'House' } }],
  ['filter=fileFormat&format=FLAC', { choice: { ...EVERYTHING, fileTypes: ['flac'] } }],
  ['filter=missingBpm&value=1', { choice: { ...EVERYTHING, filter: 'missingBpm' } }],
  ['filter=suggestions', { suggestionFilter: 'all' }],
  ['format=flac', {}],
])('%s', (address, expected) => {
  expect(readLink(new URLSearchParams(address), tracks)).toEqual(expected);
});
