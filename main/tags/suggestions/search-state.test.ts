/*
 * Checks, through the request channels that a window uses, which tracks still wait for an online
 * search and which suggestions are still open. A fresh shell and database are set up before a
 * test, tracks go in by plain SQL, and searches are then marked and suggestions trimmed over the
 * channels. States such as a deleted track or a broken row are written straight into the tables.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { TrackTags } from '../../../common/library';
import type { TagSuggestion } from '../../../common/tags';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { TrackRecords } from '../../library/tracks/track-records';
import { setAuthenticated } from '../../shell/requests';
import { onThisThread, openTestTagEditing } from '../testing';

let shell: TestShell;
let db: ReturnType<typeof openTestDatabase>;

beforeEach(() => {
  shell = installTestShell();
  db = openTestDatabase();
  setAuthenticated(true);
  openTestTagEditing(db).services.setupHandlers();
  db.run("INSERT INTO folders (id, path) VALUES (1, '/music')");
});
afterEach(() => db.close());

function addTrack(id: number, tags: TrackTags): void {
  const insert = 'INSERT INTO tracks (id, filePath, isVideo, folderId, tags) VALUES (?, ?, 0, 1, ?)';
  db.run(insert, [id, `/music/${id}.mp3`, JSON.stringify(tags)]);
}

const suggestion = (trackId: number): TagSuggestion => ({
  trackId,
  fields: {
    album: { current: '', suggested: 'Waves', confidence: 90, source: 'discogs' },
    rating: { current: 0, suggested: 4, confidence: 90, source: 'spotify' },
  },
  searchedAt: '2025-01-01T00:00:00.000Z',
  source: 'discogs',
});
const open = () => shell.invoke('metadata-search-state:get-all');

it('waits for a search only with tracks that can be looked up, and that were not', async () => {
  addTrack(1, { title: 'Tides', artist: ['Ada'] });
  addTrack(2, { title: '  ', artist: ['Ada'] });
  addTrack(3, { title: 'Shore', artist: [' '] });
  addTrack(4, { title: 'Shore' });
  addTrack(5, { title: 'Waves', artist: ['', 'Cleo'] });
  addTrack(6, { title: 'Gone', artist: ['Ada'] });
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id = 6');
  // Asks the track list and the counter for the same thing, so that the two cannot drift apart.
  // The limit of 9 is above the six tracks added, so the list is not cut short.
  const waiting = async () => {
    const { parts } = await new TrackRecords(db, onThisThread(db)).getAllTracks({ withoutSearchState: true, limit: 9 });
    const tracks = JSON.parse(Buffer.from((await parts[0]) as Uint8Array).toString());
    expect(await shell.invoke('metadata-search-state:count-pending')).toBe(tracks.length);
    return tracks.map(({ id }: { id: number }) => id);
  };
  // Track 2 has a blank title, 3 a blank artist, 4 no artist, and 6 is deleted. Track 5 stays,
  // since one name among its artists is enough.
  expect(await waiting()).toEqual([1, 5]);
  await shell.invoke('metadata-search-state:mark-searched', { trackIds: [1] });
  expect(await waiting()).toEqual([5]);
});

it('keeps what is open of a suggestion, also beside a damaged one', async () => {
  for (const id of [1, 2, 3, 30_000]) addTrack(id, { title: 'Tides', artist: ['Ada'] });
  const found = { 1: suggestion(1), 3: suggestion(3), 30000: suggestion(30_000) };
  // Track 4 is not in the library and track 2 has no suggestion; neither may make the marking
  // fail.
  const trackIds = [1, 2, 3, 4, 30_000];
  await shell.invoke('metadata-search-state:mark-searched', { trackIds, suggestions: found });
  // JSON that breaks off: tracks 1 and 30000 have to come back all the same.
  db.run(`UPDATE metadata_search_state SET suggestionsJson = '{"trackId":3,' WHERE trackId = 3`);
  await shell.invoke('metadata-search-state:remove-fields', 1, ['rating']);
  const { album } = suggestion(1).fields;
  expect(await open()).toEqual([{ ...suggestion(1), fields: { album } }, suggestion(30_000)]);
  // With its last field gone, the suggestion is no longer listed, rather than listed empty.
  await shell.invoke('metadata-search-state:remove-fields', 1, ['album']);
  expect(await open()).toEqual([suggestion(30_000)]);
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id > 1');
  expect(await open()).toEqual([]);
  // Tracks 2, 3 and 30000 are deleted now and track 1 was searched, so nothing is left to wait.
  expect(await shell.invoke('metadata-search-state:count-pending')).toBe(0);
});
