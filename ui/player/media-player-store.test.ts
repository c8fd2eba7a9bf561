/*
 * Drives the real player store through its actions and checks the state they leave, along with the
 * helpers that compare media, tell the playhead and detect video. No media element plays here. The
 * store is shared by the tests and emptied before each one; `live` is not, so the playhead test
 * sets it itself.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import {
  detectMediaKind,
  getPlayheadMs,
  haveSameMedia,
  live,
  type PlayerTrack,
  useMediaPlayerStore,
} from './media-player-store';

// Hoisted above the imports, because the store is created with its storage as soon as its module
// loads.
vi.hoisted(() => vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} }));

const player = useMediaPlayerStore.getState;
const track = (id: string, fields: Partial<PlayerTrack> = {}): PlayerTrack => {
  return { id, title: id, artist: 'Someone', duration: 0, url: `harbenlow://audio/${id}.mp3`, ...fields };
};

beforeEach(() => player().cleanup());

it('starts a track, pauses and resumes it, and begins the next one at its beginning', () => {
  player().playTrack(track('1'));
  player().setDuration(200);
  player().setCurrentTime(30);
  // The same id only toggles playback, so the 30 s stay.
  player().playTrack(track('1'));
  expect(player()).toMatchObject({ isPlaying: false, currentTime: 30 });
  player().playTrack(track('2'));
  expect(player()).toMatchObject({ isPlaying: true, isVisible: true, currentTime: 0, duration: 0 });
  expect(player().loadingTrack?.id).toBe('2');
});

it('takes new tags of the track that plays without starting it anew', () => {
  player().playTrack(track('1'));
  player().setCurrentTime(30);
  const before = player().currentTrack;
  player().updateTrack(track('1', { title: 'New' }));
  player().updateTrack(track('2'));
  expect(player()).toMatchObject({ isPlaying: true, currentTime: 30, currentTrack: { id: '1', title: 'New' } });
  expect(haveSameMedia(before, player().currentTrack)).toBe(true);
});

it('is silent once it is put away, so that the same track can be started again', () => {
  player().playTrack(track('1'));
  player().hide();
  expect(player().isPlaying).toBe(false);
  player().playTrack(track('1'));
  expect(player().isPlaying).toBe(true);
});

it('gives back an object URL that it owns, and no other', () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  player().playTrack(track('1', { url: 'blob:one', isBlobUrl: true }));
  player().playTrack(track('2', { url: 'blob:two' }));
  player().playTrack(track('3'));
  // `blob:two` carries no `isBlobUrl`, so replacing it revokes nothing.
  expect(revoke.mock.calls).toEqual([['blob:one']]);
});

// A live position wins over the published one: 12.3456 s rounds to 12346 ms. 500 s is cut to the
// duration of 300 s, while a duration of 0 sets no upper limit.
it.each([
  [undefined, 12.3456, 300, 12346],
  [500, undefined, 300, 300000],
  [-2, undefined, 0, 0],
])('tells the playhead from %s s published and %s s live', (currentTime = 0, playheadSec, duration, expected) => {
  player().setCurrentTime(currentTime);
  player().setDuration(duration);
  live.media = playheadSec === undefined ? undefined : ({ playheadSec } as typeof live.media);
  expect(getPlayheadMs()).toBe(expected);
});

// The extension must end the text or precede `?` or `#`: in `a.mp4.mp3` a dot follows `.mp4`.
it.each([
  ['harbenlow://audio/x', '/Clips/A.MOV', 'video'],
  ['https://pool.example/a.webm?x=1', undefined, 'video'],
  ['harbenlow://audio/x', '/Songs/a.mp4.mp3', 'audio'],
])('takes %s with the file %s for %s', (url, filePath, kind) => {
  expect(detectMediaKind(url, filePath)).toBe(kind);
});
