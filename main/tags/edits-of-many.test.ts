/*
 * Runs genre and text edits through their request handlers against a test database, and checks
 * what the tracks have afterwards. SQLite triggers play the full disk by aborting updates of tags.
 * The expected numbers follow from the tag editor, which stores the edits of 50 tracks per
 * transaction, so that 120 tracks make groups of 50, 50 and 20.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { installTestShell, type TestShell } from '../../platform/testing';
import { openTestDatabase } from '../database/testing';
import type { TrackRepository } from '../library/tracks/track-repository';
import { setAuthenticated } from '../shell/requests';
import type { TagEditingServices } from './tag-editing-services';
import { openTestTagEditing } from './testing';

let shell: TestShell;
let db: ReturnType<typeof openTestDatabase>;
let tracks: TrackRepository;
let services: TagEditingServices;

beforeEach(() => {
  shell = installTestShell();
  setAuthenticated(true);
  db = openTestDatabase();
  db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [shell.process.userDataFolder]);
  ({ tracks, services } = openTestTagEditing(db));
  services.setupHandlers();
});
afterEach(async () => {
  // The services stop before the database closes, since their work may still use it.
  await services.stop();
  db.close();
  rmSync(shell.process.userDataFolder, { recursive: true, force: true });
});

const pathOf = (name: string) => join(shell.process.userDataFolder, name);
const tagsOf = (id: number) => tracks.getTrackById(id)?.tags ?? {};

describe('when the disk is full', () => {
  let ids: number[];
  /** Each change that is stored from then on uses up a place. */
  const leaveRoomFor = (count: number) => {
    db.run('CREATE TABLE room AS SELECT ? AS free', [count]);
    // The count drops with each update that passes, and a rollback gives back the places of its
    // transaction. With 100 free, the 101st update fails.
    db.run(`CREATE TRIGGER full BEFORE UPDATE OF tags ON tracks BEGIN
      SELECT raise(ABORT, 'disk full') FROM room WHERE free = 0;
      UPDATE room SET free = free - 1;
    END`);
  };
  const genres = () => ids.map((id) => tagsOf(id).genre?.join());
  beforeEach(() => {
    ids = Array.from({ length: 120 }, (_, index) => tracks.addTrack(pathOf(`${index}.mp3`), 1)?.id ?? 0);
    // Written before a test creates its trigger, so it uses up no room.
    db.run("UPDATE tracks SET tags = json_object('genre', json_array('house', 'Techno'))");
  });

  it('takes all tracks of a batch back', async () => {
    // Only the last track fails, which is in the third group. The 100 tracks of the first two
    // groups are stored by then, and can be taken back because the trigger lets them pass.
    db.run(`CREATE TRIGGER full BEFORE UPDATE OF tags ON tracks WHEN NEW.id = ${ids.at(-1)}
      BEGIN SELECT raise(ABORT, 'disk full'); END`);
    const result = await shell.invoke('genres:consolidate', ['house', 'House'], 'House');
    expect(result).toMatchObject({ success: false, tracksUpdated: 0, error: 'disk full' });
    expect(new Set(genres())).toEqual(new Set(['house,Techno']));
    db.run('DROP TRIGGER full');
    expect(await shell.invoke('genres:consolidate', ['house', 'House'], 'House')).toEqual({
      success: true,
      tracksUpdated: 120,
    });
    expect(new Set(genres())).toEqual(new Set(['House,Techno']));
  });

  it('tells how many tracks stay changed when they cannot be taken back', async () => {
    // The first two groups use up all 100 places, so the third one fails, and so does the first
    // update that would take them back.
    leaveRoomFor(100);
    const error = '100 of 120 tracks were changed, 20 were not: disk full';
    const result = await shell.invoke('genres:consolidate', ['house', 'House'], 'House');
    expect(result).toMatchObject({ success: false, tracksUpdated: 100, error });
    expect(genres().filter((genre) => genre === 'House,Techno')).toHaveLength(100);
  });

  it('keeps the texts that were changed by then, and counts them', async () => {
    // The first group leaves 20 places, and the second fails at its 21st track. Its rollback
    // undoes the 20 before it, so 50 edits stay and 70 count as failed.
    leaveRoomFor(70);
    const edits = ids.map((trackId) => ({ trackId, field: 'genre', arrayIndex: 0, newValue: 'House' }) as const);
    expect(await shell.invoke('text-tools:apply', edits)).toEqual({ successCount: 50, failedCount: 70 });
    expect(genres().filter((genre) => genre === 'House,Techno')).toHaveLength(50);
  });
});

it('changes and counts no genres of files that are missing', async () => {
  const [id, missing] = ['song.mp3', 'gone.mp3'].map((name) => tracks.addTrack(pathOf(name), 1)?.id ?? 0);
  // The second equals sign compares: isMissing becomes 1 for the track with the given id and 0 for
  // the other.
  db.run(`UPDATE tracks SET tags = '{"genre":["House"]}', isMissing = id = ?`, [missing ?? 0]);
  // Genres are compared by exact spelling, so "house" finds nothing.
  expect(await shell.invoke('genres:count-tracks', ['House', 'house'])).toEqual([1, 0]);
  expect((await shell.invoke('genres:get-statistics')).totalGenreTags).toBe(1);
  expect(await shell.invoke('genres:replace', 'House', 'Techno')).toEqual({ success: true, tracksUpdated: 1 });
  expect([id, missing].map((track) => tagsOf(track ?? 0).genre)).toEqual([['Techno'], ['House']]);
});

it('gives a track no genre that it has already', async () => {
  const id = tracks.addTrack(pathOf('song.mp3'), 1)?.id ?? 0;
  db.run(`UPDATE tracks SET tags = '{"genre":["House","1999","Pop"]}'`);
  // The replacement first gives House, House, Pop, and the second House is then dropped.
  await shell.invoke('genres:replace', '1999', 'House');
  expect(tagsOf(id).genre).toEqual(['House', 'Pop']);
});
