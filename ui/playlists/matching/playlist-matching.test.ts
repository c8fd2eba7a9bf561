/*
 * Runs the matching of a playlist against the real playlist store, while a table of answers stands
 * in for the main process. A test fills the library and the earlier choices, starts the matching,
 * waits until it reports its end and compares which files are selected. The variables and the
 * store are reset before each test, so they are filled inside it. A test that starts a second
 * matching stops the first one itself, as the cleanup stops only the latest.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { FoundTrack } from '../../../common/library';
import type { PlaylistTrackAssociation } from '../../../common/playlists';
import { askMain } from '../../kit/ask-main';
import { tracksChanged } from '../../library/tracks-changed';
import { queryClient } from '../../services/query-client';
import { usePlaylistStore } from '../store/playlist-store';
import { libraryFile, playlistOf, song } from '../testing';
import { type MatchingState, PlaylistMatching } from './playlist-matching';
import './use-library-matching';

const store = usePlaylistStore.getState;

let choices: PlaylistTrackAssociation[];
/** What the library has for each title. */
let library: Record<string, FoundTrack[]>;
let asked: { title: string; artist?: string }[];
let underWay: number;
/**
 * Channels that shall fail, each entry once and in this order: only the first is compared, and it
 * goes as it is thrown, so a repeated call succeeds.
 */
let failures: string[];
/**
 * Holds one listener for each channel. Tests call it to play an event from the main process.
 */
const listeners = new Map<string, (event?: object) => void>();
const mostUnderWay = vi.fn();

/**
 * A channel that is not in here answers undefined. Ids from 90 on are unknown to the library, so
 * 99 is a chosen file that no longer exists.
 */
const answers: Record<string, (request: never) => unknown> = {
  'playlist-association:getBulk': () => choices,
  'playlist-association:upsert': () => true,
  'track:getById': (id: number) => (id < 90 ? libraryFile(id) : null),
  'track:match': (query: { title: string }) => {
    asked.push(query);
    return library[query.title] ?? [];
  },
};

vi.stubGlobal('RendererBridge', {
  ipc: {
    async invoke(channel: string, request: never) {
      mostUnderWay(++underWay);
      // The pause lets calls overlap and gives tests time to change the playlist while answers are
      // on their way.
      await new Promise((resolve) => setTimeout(resolve, 1));
      underWay--;
      if (failures[0] === channel) throw new Error(`${failures.shift()} failed`);
      return answers[channel]?.(request);
    },
    on: (channel: string, listener: () => void) => void listeners.set(channel, listener),
    off: () => {},
  },
});

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  mostUnderWay.mockClear();
  [choices, library, asked, underWay, failures] = [[], {}, [], 0, []];
  store().clearPlaylist();
});

let matching: PlaylistMatching;
afterEach(() => {
  matching.stop();
  vi.restoreAllMocks();
});

function start() {
  let state: MatchingState | undefined;
  matching = new PlaylistMatching('list', (next) => {
    state = next;
  });
  matching.start();
  // Before the first report the state is undefined, which does not match, so this also waits for
  // the start.
  const end = () => expect.poll(() => state).toMatchObject({ isMatching: false });
  return { end, state: () => state };
}

/**
 * A file that is not selected has a negative id: [1, -2] is 1 selected and 2 not. An empty list
 * means searched without a find, undefined means that there is no answer for the song yet.
 */
const chosen = (title: string) =>
  store()
    .selectedPlaylist?.tracks.find(({ name }) => name === title)
    ?.matchData?.matches.map(({ id, isSelected }) => (isSelected ? id : -id));

it('finds the songs in their order, two at a time, also those that come later', async () => {
  store().createPlaylist(playlistOf('list', 'Ada - A', 'B', 'C', 'D'));
  const { end, state } = start();
  // C goes before its search begins, so it must not turn up among the questions.
  store().removeTrack('C');
  const [first] = playlistOf('list', 'Ada - A').tracks;
  // The same id makes this a newer version of the open playlist. E has to be searched though the
  // matching has already started.
  store().createPlaylist({ id: 'list', name: 'L', tracks: [first ?? song('A'), song('B'), song('D'), song('E')] });
  await end();
  expect(asked).toEqual([
    { title: 'A', artist: 'Ada' },
    { title: 'B', artist: undefined },
    { title: 'D', artist: undefined },
    { title: 'E', artist: undefined },
  ]);
  // Counts calls on all channels, not just the searches.
  expect(mostUnderWay).not.toHaveBeenCalledWith(3);
  expect(state()).toMatchObject({ completed: 4, total: 4 });
  expect(chosen('E')).toEqual([]);
});

it('loses no answer that is on its way while others are taken in', async () => {
  const songs = Array.from({ length: 200 }, (_, number) => `Song ${number}`);
  store().createPlaylist(playlistOf('list', ...songs));
  await start().end();
  // An empty list is truthy, so this finds only songs whose answer was lost.
  expect(songs.filter((title) => !chosen(title))).toEqual([]);
});

it('selects what the user chose before, else all versions, but no other song and no file that is gone', async () => {
  library.A = [1, 2, 3, 4].map((id) => libraryFile(id, { isMissing: id === 3, isDoubtful: id === 4 || undefined }));
  const choose = (localTrackId: number, isSelected: boolean) => ({ playlistTrackId: 'A', localTrackId, isSelected });
  // File 1 has no choice and is selected, 2 was refused, 3 is gone, and 4 is doubtful but was
  // taken. 50 is added by its id although the search does not bring it, while the refused 51 is
  // not added, and 99 no longer exists.
  choices = [choose(2, false), choose(4, true), choose(50, true), choose(51, false), choose(99, true)];
  // The choices can only come from a second request, as the first one fails.
  failures = ['playlist-association:getBulk'];
  store().createPlaylist(playlistOf('list', 'A'));
  await start().end();
  expect(chosen('A')).toEqual([1, -2, -3, 4, 50]);
});

it('keeps every choice when a drive comes or goes, and tells where the files are now', async () => {
  library.A = [libraryFile(1), libraryFile(2), libraryFile(3, { isMissing: true })];
  store().createPlaylist(playlistOf('list', 'A'));
  const { end } = start();
  await end();
  store().toggleTrackMatch('A', 1);
  store().addTrackMatch('A', libraryFile(7), true);
  // File 2 stays selected while its drive is away. File 3 was unselected only because it was
  // missing, so it becomes selected on its return.
  library.A = [libraryFile(1), libraryFile(2, { isVolumeOffline: true }), libraryFile(3)];
  listeners.get('volume:status-changed')?.({ affectedFolderCount: 1 });
  await end();
  // The last reported state can still be that of the first pass, so the flag is polled for as
  // well.
  await expect.poll(() => store().selectedPlaylist?.tracks[0]?.matchData?.matches[1]?.isVolumeOffline).toBe(true);
  expect(chosen('A')).toEqual([-1, 2, 3, 7]);
});

it('shows a file with the tags that it has now', async () => {
  library.A = [libraryFile(1), libraryFile(2)];
  store().createPlaylist(playlistOf('list', 'A'));
  await start().end();
  store().toggleTrackMatch('A', 1);
  await tracksChanged({ newTags: new Map([[1, { title: 'Corrected' }]]) });
  const matches = store().selectedPlaylist?.tracks[0]?.matchData?.matches;
  expect(matches?.map(({ tags }) => tags?.title)).toEqual(['Corrected', 'File 2']);
  // New tags must not bring back a file that the user has unselected.
  expect(chosen('A')).toEqual([-1, 2]);
});

it('knows the files again that the user took or refused, when they were moved', async () => {
  const file = (id: number, fileSize: number, isMissing = false) =>
    libraryFile(id, { isMissing, tags: { title: `Of ${fileSize}`, fileSize } });
  const choose = (localTrackId: number, isSelected: boolean) => ({ playlistTrackId: 'A', localTrackId, isSelected });
  choices = [choose(1, false), choose(7, true)];
  // File 2 has the size of the missing 1 and takes over its refusal. For the missing 7 its own
  // title is searched, where 8 has the same size of 700 and is selected in its place, but 9 with
  // 710 is left out.
  library = { A: [file(1, 100, true), file(2, 100), file(3, 200)], 'Of 700': [file(8, 700), file(9, 710)] };
  vi.spyOn(answers, 'track:getById').mockReturnValue(file(7, 700, true));
  store().createPlaylist(playlistOf('list', 'A'));
  await start().end();
  expect(chosen('A')).toEqual([-1, -2, 3, -7, 8]);
});

it('takes files from where they are after a scan, and none that is gone', async () => {
  library.A = [libraryFile(1), libraryFile(2), libraryFile(3, { isMissing: true })];
  store().createPlaylist(playlistOf('list', 'A'));
  await start().end();
  // Selects a file that is gone, as the user's own choice. It has to survive the scan.
  store().toggleTrackMatch('A', 3);
  library.A = [libraryFile(1, { filePath: '/moved/1.mp3' }), libraryFile(2, { isMissing: true }), libraryFile(4)];
  library.A.push(libraryFile(3, { isMissing: true }));
  const scan = (phase: string) => listeners.get('library:scanProgress')?.({ phase });
  scan('metadata');
  scan('complete');
  // File 2 is gone and loses its selection, 4 is new and gets one, and 3 keeps the one that the
  // user gave it.
  await expect.poll(() => chosen('A')).toEqual([1, -2, 4, 3]);
  expect(store().selectedPlaylist?.tracks[0]?.matchData?.matches[0]?.filePath).toBe('/moved/1.mp3');

  // File 2 was unselected for being gone, not by the user, so it is selected once it is back.
  library.A = [libraryFile(2)];
  scan('complete');
  await expect.poll(() => chosen('A')).toContain(2);
});

it('searches again when the playlist is opened again, if the library has changed meanwhile', async () => {
  store().createPlaylist(playlistOf('list', 'A'));
  await start().end();
  matching.stop();
  library.A = [libraryFile(1)];
  start();
  expect(asked).toHaveLength(1);
  matching.stop();
  // Marks what was found before as out of date. Without this the second matching could go on with
  // the earlier, empty answer.
  await queryClient.invalidateQueries({ queryKey: ['tracks'] });
  await start().end();
  expect(chosen('A')).toEqual([1]);
});

it('takes no file of a new library for one that the user chose in the former', async () => {
  library.A = [libraryFile(1)];
  store().createPlaylist(playlistOf('list', 'A'));
  await start().end();
  store().addTrackMatch('A', libraryFile(7), true);
  matching.stop();
  // Without the reset file 7 would stay, as an added file does when a drive comes or goes.
  await askMain('library:reset');
  await queryClient.invalidateQueries({ queryKey: ['tracks'] });
  library.A = [libraryFile(2)];
  await start().end();
  expect(chosen('A')).toEqual([2]);
});

it('searches again for a song that was taken out and is back', async () => {
  library.A = [libraryFile(1)];
  store().createPlaylist(playlistOf('list', 'A', 'B'));
  const { end } = start();
  await end();
  store().removeTrack('A');
  // A source without the song makes the store forget that it was handed over. Otherwise A would
  // still count as removed when it comes again.
  store().createPlaylist(playlistOf('list', 'B'));
  store().createPlaylist(playlistOf('list', 'A', 'B'));
  await expect.poll(() => chosen('A')).toEqual([1]);
});

it('goes on after a song that failed, and leaves another playlist alone', async () => {
  failures = ['track:match'];
  store().createPlaylist(playlistOf('list', 'A', 'B'));
  const { end, state } = start();
  await end();
  // The failed song has no match data at all, while B was searched and has none to show.
  expect([chosen('A'), chosen('B')]).toEqual([undefined, []]);
  expect(state()?.songFailure).toBeInstanceOf(Error);

  matching.stop();
  start();
  store().createPlaylist(playlistOf('other', 'A'));
  // Nothing is expected to happen, so there is nothing to poll for. The wait is long against
  // answers that take about a millisecond.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(chosen('A')).toBeUndefined();
});
