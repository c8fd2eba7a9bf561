/*
 * Checks what decisions about duplicates do to files, pairs, crates and playlist choices. Before
 * each test a new library gets three songs with the same tags and is scanned, so that they form
 * one cluster. The tests then send the requests of the Duplicates screen through library.ask, and
 * look at the disk as well as at the answers.
 */
import { existsSync, linkSync, renameSync, symlinkSync, writeFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { DuplicateActionType, DuplicateGroup } from '../../common/duplicates';
import { isWine } from '../../tests/wine';
import { openTestLibrary, type TestLibrary } from './testing';

let library: TestLibrary;
const FILES = ['1.mp3', '2.flac', '3.wav'];
beforeEach(async () => {
  library = await openTestLibrary();
  // The tests count on this order: the files become the tracks 1, 2 and 3. They must be there
  // before the scan, which makes the pairs.
  for (const name of FILES) library.addTrack(name, { artist: ['Blue Canal'], title: 'Harbour Lights' });
  await library.ask('duplicates:scan-start', {});
});
afterEach(() => library.close());

/**
 * Counts the tracks of the first cluster only, and gives 0 when no cluster is listed.
 */
const shown = async () => (await library.ask('duplicates:groups-get', {})).clusters[0]?.tracks.length ?? 0;
const files = () => FILES.filter((name) => existsSync(library.pathOf(name)));
/** The pair of two files, by their numbers. */
async function pairOf(first: number, second: number): Promise<DuplicateGroup> {
  // Three tracks make three pairs: 1-2, 1-3 and 2-3. The order of the arguments counts: where (1,
  // 2) is found, (2, 1) is not.
  for (const id of [1, 2, 3]) {
    const pair = await library.ask('duplicates:group-get-by-id', id);
    if (pair?.track1Id === first && pair.track2Id === second) return pair;
  }
  throw new Error('There is no such pair');
}
const decide = async (first: number, second: number, action: DuplicateActionType) =>
  library.ask('duplicates:group-resolve', { groupId: (await pairOf(first, second)).id, action });

it('keeps one file, and brings the other back when asked', async () => {
  // Settled beforehand to show at the end that undoing the decision about 1-2 leaves this pair
  // resolved.
  await decide(1, 3, 'keep_both');
  const filesThen: string[][] = [];
  // Notes which files are on the disk at each call, since the calls alone would not tell whether
  // they came before the deletion.
  library.addCrates.mockImplementation(() => filesThen.push(files()));
  expect(await decide(1, 2, 'keep_second')).toEqual({ success: true });
  // Its crates are noted before it goes, too: the application can end at any moment.
  expect(filesThen[0]).toEqual(FILES);
  expect(files()).toEqual(['2.flac', '3.wav']);
  expect(library.replaceTrackInAllCrates).toHaveBeenCalledExactlyOnceWith(1, 2);
  expect(library.addCrates).toHaveBeenLastCalledWith(1, 2);
  expect(await shown()).toBe(2);

  const { id: groupId } = await pairOf(1, 2);
  const [action] = await library.ask('duplicates:action-history', groupId);
  expect(action).toMatchObject({ action: 'keep_second', keptTrackId: 2, deletedTrackId: 1, isUndone: false });
  const undo = () => library.ask('duplicates:action-undo', action?.id ?? 0);
  // Another file now has the old place. The undo must refuse and leave the action open, or the
  // second try below could not succeed.
  writeFileSync(library.pathOf('1.mp3'), 'another song');
  expect(await undo()).toMatchObject({ success: false, message: expect.stringContaining('a file already exists at') });
  renameSync(library.pathOf('1.mp3'), library.pathOf('4.mp3'));
  expect(await undo()).toMatchObject({ success: true, restoredPath: library.pathOf('1.mp3') });
  expect(files()).toEqual(FILES);
  expect(await shown()).toBe(3);
  expect((await pairOf(1, 3)).status).toBe('resolved');
  // The undo that worked has marked the action, so the same one cannot be undone twice.
  expect(await undo()).toMatchObject({ success: false, message: 'Action already undone' });
});

it('has the kept file follow the deleted one as the choice for songs of playlists', async () => {
  const { associations } = library.playlists;
  const choose = (playlistTrackId: string, localTrackId: number, isSelected: boolean) => ({
    playlistTrackId,
    localTrackId,
    isSelected,
  });
  // Track 1 is chosen for one song and refused for another, while track 2 was refused for the
  // first.
  await associations.upsert([choose('taken', 1, true), choose('taken', 2, false), choose('refused', 1, false)]);
  await decide(1, 2, 'keep_second');
  // Track 2 takes over the choice although it was refused before. The refusal of track 1 goes with
  // its file and does not pass to track 2.
  expect(await associations.getBulk(['taken', 'refused'])).toEqual([choose('taken', 2, true)]);
});

it('asks no more about files that are gone', async () => {
  await decide(1, 2, 'keep_first');
  await decide(1, 3, 'keep_first');
  expect(files()).toEqual(['1.mp3']);
  // Nobody has decided about 2-3, but both its files are deleted, so it is not open either.
  expect(await shown()).toBe(0);
  const { statusCounts } = await library.ask('duplicates:groups-filter-metadata');
  expect(statusCounts).toEqual({ pending: 0, hidden: 0 });
});

it('never deletes the last copy', async () => {
  // Each counts on the file that the other one deletes.
  const answers = await Promise.all([decide(1, 2, 'keep_first'), decide(1, 2, 'keep_second')]);
  // The decisions run one after the other. The first deletes file 2, which the second wants to
  // keep, so that one fails and file 1 stays.
  expect(answers).toMatchObject([
    { success: true },
    { success: false, error: `Kept file is missing: ${library.pathOf('2.flac')}` },
  ]);
  // Moved away behind the back of the library, whose record of track 1 still says that it is
  // there. Only a look at the disk can tell.
  renameSync(library.pathOf('1.mp3'), library.pathOf('elsewhere'));
  expect(await decide(1, 3, 'keep_first')).toMatchObject({ success: false });
  await expect(library.services.resolver.checkForCopy(3)).rejects.toThrow('No other copy of this song is left');
  expect(files()).toEqual(['3.wav']);
  // The one call belongs to the first decision: the refused ones stop before they touch any crate.
  expect(library.replaceTrackInAllCrates).toHaveBeenCalledTimes(1);
});

it('leaves one of all copies that are deleted at the same time', async () => {
  const answers = await Promise.all(
    [1, 2, 3].map((trackId) => library.ask('track:soft-delete', { trackId, deletionSource: 'duplicates' })),
  );
  // The third request finds both other copies gone and is refused.
  expect(answers.map(({ success }) => success)).toEqual([true, true, false]);
  expect(files()).toEqual(['3.wav']);
});

// Wine has no links.
it.skipIf(isWine)('deletes no file that is in the library under two names', async () => {
  symlinkSync(library.pathOf('.'), library.pathOf('link'));
  // The hard link gives the file a second name, so its link count is 2 and equal inode numbers no
  // longer prove that both paths are one entry. The real path has to tell it.
  linkSync(library.pathOf('1.mp3'), library.pathOf('backup'));
  library.addTrack('link/1.mp3', { artist: ['Blue Canal'], title: 'Harbour Lights' });
  await library.ask('duplicates:scan-start', {});
  const pairs = (await library.ask('duplicates:groups-get', {})).clusters[0]?.groups ?? [];
  // This is the pair of 1.mp3 and link/1.mp3.
  const pair = pairs.find(({ track1Path, track2Path }) => track1Path.endsWith('1.mp3') && track2Path.endsWith('1.mp3'));
  const request = { groupId: pair?.id ?? 0, action: 'keep_first' } as const;
  const error = expect.stringMatching(/^Both are the same file: /);
  expect(await library.ask('duplicates:group-resolve', request)).toMatchObject({ success: false, error });
  expect(files()).toEqual(FILES);
});

it('hides a pair until it is shown again', async () => {
  await decide(1, 2, 'hide');
  // Hiding a pair again must not list it twice: below there is one entry for 1-2 and one for 1-3.
  await decide(1, 2, 'hide');
  await decide(1, 3, 'keep_both');
  expect(await library.ask('duplicates:hidden-list-get')).toMatchObject([{ track2Id: 3 }, { track2Id: 2 }]);
  // The two pairs on the list are left out of the new scan, so it finds just 2-3.
  expect(await library.ask('duplicates:scan-start', {})).toMatchObject({ groupsFound: 1 });
  expect((await pairOf(1, 3)).status).toBe('resolved');

  const [action] = await library.ask('duplicates:action-history', (await pairOf(1, 2)).id);
  const message = 'Cannot undo action type: hide';
  expect(await library.ask('duplicates:action-undo', action?.id ?? 0)).toMatchObject({ success: false, message });
  await decide(1, 2, 'unhide');
  expect((await pairOf(1, 2)).status).toBe('pending');
  // Showing 1-2 again took it off the list, so only 1-3 is left to clear.
  expect(await library.ask('duplicates:hidden-list-clear')).toEqual({ success: true, count: 1 });
});
