/*
 * Drives the playlist association requests through a test shell and a test database, as the window
 * would. The tests share one shell, database and set of tracks, prepared once. They check that
 * choices sent in quick succession end in the order they were sent, that a read sees them, and
 * that a failed read is an error.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { installTestShell, type TestShell } from '../../platform/testing';
import { openTestDatabase } from '../database/testing';
import { logger } from '../logger';
import { setAuthenticated } from '../shell/requests';
import { PlaylistServices } from './playlist-services';

let shell: TestShell;
let database: ReturnType<typeof openTestDatabase>;

beforeAll(() => {
  shell = installTestShell();
  database = openTestDatabase();
  database.run("INSERT INTO folders (id, path) VALUES (1, '/m')");
  // The third file is marked as deleted, so choices for it can be stored but are left out of
  // answers.
  database.run(
    `INSERT INTO tracks (id, filePath, folderId, isVideo, isDeleted)
     VALUES (1, '/m/1', 1, 0, 0), (2, '/m/2', 1, 0, 0), (3, '/m/3', 1, 0, 1)`,
  );
  new PlaylistServices().setupHandlers();
  setAuthenticated(true);
});
afterAll(() => database.close());

const choose = (playlistTrackId: string, localTrackId: number, isSelected: boolean) => ({
  playlistTrackId,
  localTrackId,
  isSelected,
});

it('remembers the last word on each file, however many come at once', async () => {
  // Two choices a song make 10002, written in six groups of at most 2000. Those for "song 5000"
  // come in the last group, so a single choice that did not wait its turn would be overwritten.
  const songs = Array.from({ length: 5001 }, (_, index) => `song ${index}`);
  const unselectAll = shell.invoke(
    'playlist-association:upsert',
    songs.flatMap((song) => [choose(song, 1, false), choose(song, 3, false)]),
  );
  const selectOne = shell.invoke('playlist-association:upsert', choose('song 5000', 1, true));
  // Sent before either write is awaited, so the read itself has to wait for them.
  const read = shell.invoke('playlist-association:getBulk', { playlistTrackIds: [...songs, 'never seen'] });

  expect(await Promise.all([unselectAll, selectOne])).toEqual([true, true]);
  const choices = await read;
  // One for each song: file 3 is deleted, and "never seen" has no choice.
  expect(choices).toHaveLength(5001);
  expect(choices.filter(({ isSelected }) => isSelected)).toEqual([choose('song 5000', 1, true)]);

  await shell.invoke('playlist-association:delete', { playlistTrackId: 'song 5000', localTrackId: 1 });
  expect(await shell.invoke('playlist-association:getBulk', { playlistTrackIds: ['song 5000'] })).toEqual([]);
});

it('never takes what cannot be read for no choices', async () => {
  vi.spyOn(logger, 'error').mockReturnValue();
  vi.spyOn(database, 'query').mockImplementationOnce(() => {
    throw new Error('disk I/O error');
  });
  await expect(shell.invoke('playlist-association:getBulk', { playlistTrackIds: ['a'] })).rejects.toThrow('disk I/O');
});
