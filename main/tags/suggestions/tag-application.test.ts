/*
 * Checks what applying tag values does to the library, the change log, the open suggestions and
 * the ratings waiting for DJ programs. The tests go through the request channels with a test
 * database and a temporary folder of empty files. The write queue is paused, so what they see is
 * the state that the applying itself leaves behind. Failures are provoked from outside: by
 * removing a file, by setting a column, or by a trigger in the database.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { TagSuggestion } from '../../../common/tags';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import type { TrackRepository } from '../../library/tracks/track-repository';
import { setAuthenticated } from '../../shell/requests';
import type { TagEditingServices } from '../tag-editing-services';
import { openTestTagEditing } from '../testing';

let shell: TestShell;
let folder: string;
let db: ReturnType<typeof openTestDatabase>;
let tracks: TrackRepository;
let services: TagEditingServices;
beforeEach(() => {
  shell = installTestShell();
  setAuthenticated(true);
  db = openTestDatabase();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-application-'));
  db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
  ({ tracks, services } = openTestTagEditing(db));
  services.setupHandlers();
  // Comes after the handlers are set up, since these start the queue once the user is signed in. A
  // running queue would try to write tags into the empty files.
  services.queue.pause();
});
// The queue is stopped first, because it works with both the database and the folder.
afterEach(async () => {
  await services.stop();
  db.close();
  rmSync(folder, { recursive: true });
});

/**
 * The file has to exist, or applying would report it as gone. Of the state only the keys count: {
 * isMissing: true } sets the column isMissing to 1.
 */
function addTrack(name: string, tags = {}, state = {}): number {
  const path = join(folder, name);
  writeFileSync(path, '');
  const id = tracks.addTrack(path, 1)?.id ?? 0;
  tracks.updateTrackTags(id, tags);
  for (const column of Object.keys(state)) db.run(`UPDATE tracks SET ${column} = 1 WHERE id = ?`, [id]);
  return id;
}

function suggestion(trackId: number, ...fields: string[]): TagSuggestion {
  const field = { current: '', suggested: 'x', confidence: 90, source: 'discogs' };
  return { trackId, fields: Object.fromEntries(fields.map((name) => [name, field])), searchedAt: '', source: '' };
}

it('tells of each track what became of its new tags, and closes its suggestions', async () => {
  const [good, missing] = [addTrack('1.mp3', { album: 'Old' }), addTrack('2.mp3', {}, { isMissing: true })];
  const vanished = addTrack('3.mp3', { album: 'Old' });
  // Removed behind the library's back: the track is still there and not marked as missing.
  rmSync(join(folder, '3.mp3'));
  const suggestions = {
    [good]: suggestion(good, 'album', 'year'),
    [missing]: suggestion(missing, 'album'),
    [vanished]: suggestion(vanished, 'album'),
  };
  await shell.invoke('metadata-search-state:mark-searched', { trackIds: [good, missing, vanished], suggestions });
  // No track has the id 99.
  const items = [good, missing, vanished, 99].map((trackId) => ({ trackId, metadata: { album: 'New' } }));

  // The offline track counts as a success and carries an error as well; the volumeOffline mark
  // tells it apart from one that was changed.
  expect(await shell.invoke('metadata-search:apply-bulk', items, { source: 'auto_apply' })).toMatchObject([
    { trackId: good, success: true },
    { trackId: missing, success: true, volumeOffline: true, error: 'Track is on an offline volume' },
    { trackId: vanished, success: false, error: 'File not found' },
    { trackId: 99, success: false, error: 'Track not found' },
  ]);

  expect(tracks.getTrackById(good)?.tags).toEqual({ album: 'New' });
  expect(tracks.getTrackById(vanished)?.tags).toEqual({ album: 'Old' });
  const [change, ...others] = await shell.invoke('metadata-change-log:get-track', good);
  // The log keeps values as JSON, so the quotes belong to them.
  expect(change).toMatchObject({ field: 'album', oldValue: '"Old"', newValue: '"New"', source: 'auto_apply' });
  expect(others).toEqual([]);
  // Only the applied field is closed. The year of the first track was not among its new values,
  // and the other two tracks were not changed.
  expect(await shell.invoke('metadata-search-state:get-all')).toEqual([
    suggestion(good, 'year'),
    suggestion(missing, 'album'),
    suggestion(vanished, 'album'),
  ]);
});

it('changes tags and closes their suggestions at one moment, and keeps both when a later track fails', async () => {
  const ids = Array.from({ length: 120 }, (_, index) => addTrack(`${index}.mp3`));
  const suggestions = Object.fromEntries(ids.map((id) => [id, suggestion(id, 'album')]));
  await shell.invoke('metadata-search-state:mark-searched', { trackIds: ids, suggestions });
  // The abort makes the update of the track at index 110 fail, and its message becomes the error
  // in the results.
  db.run(`CREATE TRIGGER full_disk BEFORE UPDATE OF tags ON tracks WHEN old.id = ${ids[110]}
    BEGIN SELECT raise(ABORT, 'disk is full'); END`);
  const items = ids.map((trackId) => ({ trackId, metadata: { album: 'New' } }));

  const results = await shell.invoke('metadata-search:apply-bulk', items);

  // Edits are stored in groups. The tracks at 100 to 109 had no error themselves, but share the
  // group of the one at 110 and are rolled back with it; those up to 99 were stored before.
  const failed = ids.slice(100);
  expect(results.filter(({ success }) => !success)).toMatchObject(
    failed.map((trackId) => ({ trackId, success: false, error: 'disk is full' })),
  );
  // The results, the tags and the open suggestions must name the same 20 tracks.
  expect(ids.filter((id) => tracks.getTrackById(id)?.tags?.album !== 'New')).toEqual(failed);
  expect(await shell.invoke('metadata-search-state:get-all')).toEqual(failed.map((id) => suggestions[id]));
});

it('tells the DJ programs of ratings that go into no file', async () => {
  const [one, two] = [addTrack('1.mp3'), addTrack('2.mp2')];
  const items = [one, two].map((trackId) => ({ trackId, metadata: { rating: 4 } }));
  await shell.invoke('metadata-search:apply-bulk', items, {});
  const waiting = () => db.query("SELECT trackId, fields FROM dj_hand_overs WHERE program = 'serato' ORDER BY trackId");
  // The mp3 file carries its rating to the programs when it is written. Tags are not written into
  // an mp2 file, so its rating has to be handed over.
  expect(waiting()).toEqual([{ trackId: two, fields: '["rating"]' }]);
  // Emptied so that the next checks see only what their own request adds.
  db.run('DELETE FROM dj_hand_overs');
  await shell.invoke('metadata-search:apply-bulk', items, { writeToFile: false, updateDjApps: false });
  expect(waiting()).toEqual([]);
  // Without writing to files, the mp3 track has lost its way to the programs too, so both ratings
  // wait.
  await shell.invoke('metadata-search:apply-bulk', items, { writeToFile: false });
  expect(waiting()).toHaveLength(2);
});
