/*
 * Checks how buildEventTracks turns the wishes of an event into one playlist and one list of track
 * ids for each part of its timeline. tracksOf builds an event around the given songs, runs the
 * builder and flattens the result into plain arrays and objects, so that ids, metadata and order
 * can be compared directly.
 */
import { expect, test } from 'vitest';
import type { BrivoraEventDetail, PlannedSong } from '../brivora-records';
import { buildEventTracks } from './event-tracks';

/**
 * The builder loops over timelineItems without a check, so even a song without a place needs an
 * empty list.
 */
const song = (id: string, values: Partial<PlannedSong>): PlannedSong => ({ id, timelineItems: [], ...values });
const at = (timelineItemId: string, order?: number) => ({ timelineItemId, order });

function tracksOf(...songs: PlannedSong[]) {
  const event = {
    timeline: { items: [{ id: 'dinner' }, { id: 'party' }] },
    musicPlan: { songs },
  } as BrivoraEventDetail;
  const { tracks, trackMetadata, timelineTrackIds } = buildEventTracks(event);
  return {
    tracks: tracks.map(({ id, name }) => [id, name]),
    trackMetadata,
    parts: Object.fromEntries(timelineTrackIds),
  };
}

test('wishes for one song are one track, with all that is said of it', () => {
  const { tracks, trackMetadata } = tracksOf(
    song('1', { spotifyId: 'x', title: 'Harbour', notes: '', tags: [] }),
    song('2', { spotifyId: 'x', title: 'Harbour (Live)', notes: 'Late', tags: ['Fun'], album: 'Tides' }),
    song('3', { title: 'Harbour', artist: 'Blue Canal' }),
    song('4', { title: 'HARBOUR ', artist: ' Blue canal ' }),
  );
  expect(tracks).toEqual([
    ['sp:x', 'Harbour'],
    ['raw:harbour|blue canal', 'Harbour'],
  ]);
  expect(trackMetadata.get('sp:x')).toEqual({ notes: 'Late', tags: ['Fun'], album: 'Tides' });
});

// B is at party twice and keeps its first place, 1, so it leads. A and C share place 2 and stay in
// the order they came, since sorting is stable.
test('each part has its songs in their order, and those of unknown parts are in none', () => {
  const { parts } = tracksOf(
    song('1', { title: 'A', timelineItems: [at('party', 2), at('gone', 1)] }),
    song('2', { title: 'B', timelineItems: [at('party', 1), at('party', 9)] }),
    song('3', { title: 'C', timelineItems: [at('party', 2)] }),
  );
  expect(parts).toEqual({ dinner: [], party: ['raw:b|', 'raw:a|', 'raw:c|'] });
});
