import { expect, it } from 'vitest';
import type { SerializedTrack } from '../../../common/library';
import { readLink } from './linked-tracks';
import { EVERYTHING } from './track-filters';

const tracks = [
  { id: 7, filePath: '/Music/echo.mp3', tags: { title: 'Echo' } },
  { id: 9, filePath: '/Music/untitled.mp3', tags: {} },
] as SerializedTrack[];
const all = { search: '', choice: EVERYTHING, suggestionFilter: 'none' };

it.each([
  ['trackId=7&filter=missingBpm', { ...all, search: 'Echo' }],
  ['trackId=9', { ...all, search: 'untitled.mp3' }],
  ['trackId=8', undefined],
  ['key=8A', { ...all, choice: { ...EVERYTHING, filter: 'byKey', value: '8A' } }],
  ['filter=byGenre&value=House', { ...all, choice: { ...EVERYTHING, filter: 'byGenre', value: 'House' } }],
  ['filter=fileFormat&format=FLAC', { ...all, choice: { ...EVERYTHING, fileTypes: ['flac'] } }],
  ['filter=missingBpm&value=1', { ...all, choice: { ...EVERYTHING, filter: 'missingBpm' } }],
  ['filter=suggestions', { ...all, suggestionFilter: 'all' }],
  ['format=flac', undefined],
])('%s', (address, expected) => {
  expect(readLink(new URLSearchParams(address), tracks)).toEqual(expected);
});
