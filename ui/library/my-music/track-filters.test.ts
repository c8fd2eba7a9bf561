/*
 * Checks which tracks each filter keeps and how the figures of the filter bar depend on one
 * another.
 */
import { expect, it } from 'vitest';
import type { SerializedTrack, TrackTags } from '../../../common/library';
import { chooseTracks, countTracks, EVERYTHING } from './track-filters';

/**
 * The cast allows tracks with just the fields that the filters read. The default path is not an
 * mp3, so tests of file types and quality name their own.
 */
const track = (tags: TrackTags, fields: Partial<SerializedTrack> = {}) =>
  ({ filePath: '/Music/a.flac', tags, ...fields }) as SerializedTrack;

// The rows pin the edges: '120-128' keeps 127.9 but not 128, and '120' has no upper end and keeps
// nothing. 'toString' and 'constructor' are names that plain objects inherit, and they must count
// as unknown.
it.each<[filter: string, value: string | null, passing: SerializedTrack[], failing: SerializedTrack[]]>([
  ['missingBpm', null, [track({}), track({ bpm: 0 })], [track({ bpm: 120 })]],
  ['missingGenre', null, [track({ genre: [] })], [track({ genre: ['House'] })]],
  ['missingCues', null, [track({}, { cueCount: 0 })], [track({}, { cueCount: 2 })]],
  [
    'invalidGenres',
    null,
    ['A', '1990', '#1', 'House [Remix]'].map((genre) => track({ genre: [genre] })),
    [track({ genre: ['R&B', '1'] }), track({ genre: ['Техно'] }), track({ genre: ['House ]['] }), track({})],
  ],
  [
    'lowQuality',
    null,
    [track({ bitrate: 128 }, { filePath: 'a.MP3' })],
    [track({ bitrate: 96 }, { filePath: 'a.m4a' }), track({}, { filePath: 'a.mp3' })],
  ],
  ['byGenre', 'house', [track({ genre: ['Disco', 'House'] })], [track({ genre: ['Deep House'] })]],
  ['byBpmRange', '120-128', [track({ bpm: 120 }), track({ bpm: 127.9 })], [track({ bpm: 128 }), track({})]],
  ['byBpmRange', '120', [], [track({ bpm: 120 })]],
  ['byEnergy', 'medium', [track({ bpm: 90 })], [track({ bpm: 140 }), track({})]],
  ['byEnergy', 'low', [track({ bpm: 89 })], [track({ bpm: 0 })]],
  ['byEra', '1990s', [track({ year: 1990 }), track({ year: 1999 })], [track({ year: 2000 })]],
  ['byEra', 'Unknown', [track({}), track({ year: 0 })], [track({ year: 1990 })]],
  ['byKey', '8A', [track({ key: 'Am' }), track({ key: '8A' })], [track({ key: 'C' }), track({})]],
  ['byGenre', null, [], [track({ genre: ['House'] })]],
  ['nonsense', null, [], [track({})]],
  ['toString', 'nonsense', [], [track({})]],
  ['byEnergy', 'constructor', [], [track({ bpm: 120 })]],
])('%s %s keeps what belongs to it', (filter, value, passing, failing) => {
  // The passing tracks come first and toEqual minds the order, so a reordered result would fail
  // too.
  expect(chooseTracks([...passing, ...failing], { ...EVERYTHING, filter, value })).toEqual(passing);
});

it('counts the filters within the file types, and the file types within the filter', () => {
  const tracks = [
    track({ bpm: 120 }, { filePath: 'a.mp3' }),
    track({}, { filePath: 'b.MP3' }),
    track({}, { filePath: 'c.wav' }),
  ];
  // Of the two mp3 files one lacks a tempo and both lack a key, hence 1 and 2. Tracks without a
  // tempo are b.MP3 and c.wav, one of each type, and wav is counted although it is not chosen.
  const counts = countTracks(tracks, { filter: 'missingBpm', value: null, fileTypes: ['mp3'] });
  expect(counts.filters).toMatchObject({ missingBpm: 1, missingKeys: 2 });
  // Spreading the map gives its pairs in the order in which the types were first counted.
  expect([...counts.fileTypes]).toEqual([
    ['mp3', 1],
    ['wav', 1],
  ]);
});
