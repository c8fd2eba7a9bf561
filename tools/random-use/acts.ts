/*
 * Lists what a simulated user can do with the application, each act with its share of chance and a
 * function that performs it for the given user. Some acts send requests to the running
 * application, some work in its window, and others change song files on the disk behind its back.
 * Two helpers take other acts as plain functions, start one and break in on it, by pulling the
 * drive or by killing the application. A failed act rejects its promise, so rejections that are to
 * be expected at such a moment are swallowed. Songs that are copied in or given up are reported to
 * user.songs.
 */
import { copyFileSync, existsSync, mkdirSync, utimesSync } from 'node:fs';
import { basename, dirname, extname, join } from 'node:path';
import { moveFile } from '../../main/files/move-file';
import { changeCrates, exportList, resolveDuplicates, setCuePoints } from './dj-acts';
import { isDamaged } from './log';
import { importPlaylist } from './playlist-acts';
import { changeRules, downloadSongs, downloadWishes, makeWishes, meetTrouble } from './pool-acts';
import { filesBelow } from './songs';
import { checkingTags, editTexts, mergeGenres, undoEdits, untilWriting } from './tag-acts';
import type { User } from './user';

interface Act {
  name: string;
  /** How often it comes up; the shares add up to 1. */
  share: number;
  perform(user: User): Promise<void>;
}

/**
 * A new act must take its share from the others, or the sum is no longer 1. Now the three power
 * cuts have 0.09 and the three pulls of the drive 0.08, so about one act in six breaks in on
 * another.
 */
export const ACTS: Act[] = [
  { name: 'imports a playlist', share: 0.05, perform: importPlaylist },
  { name: 'downloads songs', share: 0.05, perform: downloadSongs },
  { name: 'wishes for songs', share: 0.03, perform: makeWishes },
  { name: 'downloads wishes', share: 0.03, perform: downloadWishes },
  { name: 'changes the rules for downloads', share: 0.02, perform: changeRules },
  { name: 'meets trouble at the record pools', share: 0.03, perform: meetTrouble },
  {
    name: 'cuts the power while songs are imported',
    share: 0.03,
    perform: (user) => cutPower(user, [importPlaylist, downloadSongs, downloadWishes, makeWishes, changeRules]),
  },
  { name: 'adds a folder', share: 0.04, perform: addFolder },
  { name: 'removes a folder', share: 0.02, perform: removeFolder },
  { name: 'scans the library', share: 0.03, perform: scan },
  {
    name: 'starts a scan and goes on',
    share: 0.02,
    // Ends at once, without the answer, so that the next act can meet a scan that is still at
    // work.
    perform: async (user) => ignore(user.application.ask('library:scanStart')),
  },
  { name: 'stops a scan', share: 0.02, perform: (user) => wait(user.application.ask('library:scanStop')) },
  { name: 'deletes tracks', share: 0.04, perform: deleteTracks },
  { name: 'restores tracks', share: 0.04, perform: restoreTracks },
  { name: 'puts new songs into a folder', share: 0.04, perform: addSongs },
  { name: 'moves songs by hand', share: 0.03, perform: moveSongs },
  { name: 'puts a song where a deleted one was', share: 0.02, perform: takePlace },
  { name: 'edits texts in tags', share: 0.07, perform: (user) => checkingTags(user, editTexts) },
  { name: 'merges genres', share: 0.02, perform: (user) => checkingTags(user, mergeGenres) },
  { name: 'undoes edits', share: 0.04, perform: (user) => checkingTags(user, undoEdits) },
  { name: 'sets cue points', share: 0.04, perform: setCuePoints },
  { name: 'deletes tracks from crates', share: 0.03, perform: changeCrates },
  { name: 'resolves duplicates', share: 0.03, perform: resolveDuplicates },
  { name: 'exports a list', share: 0.03, perform: exportList },
  {
    name: 'pulls the drive while tags are edited',
    share: 0.03,
    // The edits are handed on unwrapped, since someMoment recognises them by the function
    // editTexts itself.
    perform: (user) => checkingTags(user, () => pullDrive(user, [editTexts, mergeGenres, undoEdits])),
  },
  { name: 'pulls the drive', share: 0.02, perform: (user) => pullDrive(user, [deleteTracks, restoreTracks, scan]) },
  {
    name: 'pulls the drive while songs come in',
    share: 0.03,
    // pullDrive waits for the work that it broke in on, so a download that fails without its drive
    // would fail the whole act. cutPower needs no such wrapping, as it ignores the outcome.
    perform: (user) => pullDrive(user, [unlessRefused(downloadSongs), unlessRefused(downloadWishes)]),
  },
  { name: 'searches', share: 0.02, perform: search },
  { name: 'filters and sorts', share: 0.01, perform: filterAndSort },
  { name: 'looks around', share: 0.01, perform: lookAround },
  { name: 'loads the window anew', share: 0.01, perform: async (user) => void (await (await user.page()).reload()) },
  {
    name: 'cuts the power and starts again',
    share: 0.03,
    perform: (user) => cutPower(user, [deleteTracks, restoreTracks, addFolder, resolveDuplicates, changeCrates]),
  },
  {
    name: 'cuts the power while tags are edited',
    share: 0.03,
    perform: (user) => checkingTags(user, () => cutPower(user, [editTexts, mergeGenres, undoEdits])),
  },
  { name: 'quits and starts again', share: 0.01, perform: restart },
];

/**
 * Drops only the answer, to fit the type of an act. A failure still comes through.
 */
async function wait(work: Promise<unknown>): Promise<void> {
  await work;
}

/** What cannot be done at such a moment may fail. It must leave nothing half done. */
function unlessRefused(perform: Act['perform']): Act['perform'] {
  return (user) => perform(user).catch(() => undefined);
}

/** The answer may never come: the window can be loaded anew or the power cut before. */
function ignore(work: Promise<unknown>): void {
  // Without a handler, a late rejection would by default end the Node process that runs these
  // acts.
  work.catch(() => undefined);
}

async function addFolder(user: User): Promise<void> {
  const [path] = user.some(user.musicFolders, 1);
  const page = await user.open('/music/manage-folders');
  const choose = async () => {
    await page.locator('dialog textarea').fill(path ?? '');
    await page.locator('dialog button.main').click();
  };
  // Both must run together: the dialog is filled in while the request that shows it is still open.
  // Waiting for the request first could block for good.
  await Promise.all([user.application.ask('folder:showDialog'), choose()]);
}

async function removeFolder(user: User): Promise<void> {
  const [folder] = user.some(await user.application.ask('folder:getAll'), 1);
  if (folder) await user.application.ask('folder:remove', folder.id);
}

async function deleteTracks(user: User): Promise<void> {
  const tracks = user.some(await user.tracks(), 12);
  const deletionSource = user.chance.happens(0.8) ? 'my_music' : 'duplicates';
  await Promise.all(tracks.map(({ id }) => user.application.ask('track:soft-delete', { trackId: id, deletionSource })));
}

async function restoreTracks(user: User): Promise<void> {
  const { items } = await user.application.ask('deleted-files:get-all', { limit: 500 });
  const chosen = user.some(items, 10);
  // Of the songs whose old place is taken, about half may overwrite what is there. If 4, 7 and 9
  // are chosen, 7 and 9 are taken and the coin falls for 9, all three ids are sent and the map is
  // {9: true}.
  const overwritten = chosen.filter(({ originalPath }) => existsSync(originalPath) && user.chance.happens(0.5));
  const deletedFileIds = chosen.map(({ id }) => id);
  const overwriteMap = Object.fromEntries(overwritten.map(({ id }) => [id, true]));
  // The user knows that these give way.
  for (const { originalPath, deletedPath } of overwritten) {
    // This comes before the restoring, after which another file may lie at that path. Where the
    // deleted copy is gone, nothing can replace the present song, so it is not given up.
    if (existsSync(deletedPath)) await user.songs.giveUp(originalPath);
  }
  await user.application.ask('track:restore-deleted', { deletedFileIds, overwriteMap });
}

async function copySong(user: User, source: string, target: string): Promise<void> {
  mkdirSync(dirname(target), { recursive: true });
  // Overwrites whatever is at the target, so callers pass a path that is free or a name that is
  // hardly taken. The song is reported only once it is on the disk.
  copyFileSync(source, target);
  await user.songs.add(target);
}

async function addSongs(user: User): Promise<void> {
  const songs = await filesBelow(join(user.home, 'Music', 'New Music'));
  for (const source of user.some(
    songs.filter((path) => !isDamaged(path)),
    8,
  )) {
    const target = join(user.chance.pick(user.musicFolders), `New ${user.chance.whole(0, 1e9)}${extname(source)}`);
    await copySong(user, source, target);
  }
}

async function moveSongs(user: User): Promise<void> {
  const songs = await filesBelow(join(user.home, 'Music', 'New Music'));
  for (const source of user.some(songs, 5)) {
    const target = join(user.chance.pick(user.musicFolders), basename(source));
    // A song of that name already there is not overwritten. The source then stays where it is and
    // only gets new times.
    if (existsSync(target)) utimesSync(source, new Date(), new Date());
    else await moveFile(source, target);
  }
}

async function takePlace(user: User): Promise<void> {
  const { items } = await user.application.ask('deleted-files:get-all', { limit: 500 });
  for (const { originalPath, deletedPath } of user.some(items, 3)) {
    // The deleted copy stays where it was, so its entry can later be restored to a place that is
    // taken, which is the case for which restoreTracks has its map.
    if (!isDamaged(originalPath) && existsSync(deletedPath) && !existsSync(originalPath))
      await copySong(user, deletedPath, originalPath);
  }
}

async function search(user: User): Promise<void> {
  const page = await user.open('/music/my-music');
  const [track] = user.some(await user.tracks(), 1);
  if (!track) return;
  const field = page.locator('::-p-aria([name="Search tracks"][role="textbox"])');
  await field.click();
  // Types key by key into the field that the click has focused, at most 12 letters, so the search
  // sees the text grow. A track without a title gives "a".
  await page.keyboard.type((track.tags?.title ?? 'a').slice(0, 12), { delay: 20 });
}

async function filterAndSort(user: User): Promise<void> {
  const page = await user.open('/music/my-music');
  // An empty library has no column heads, and the click below would wait for one in vain.
  if ((await user.tracks()).length === 0) return;
  await page.locator(`th[data-column="${user.chance.pick(['title', 'artist', 'genre'])}"] .label`).click();
  // Last: it may leave no row, and then there is no table.
  await page.locator(`fieldset ::-p-text(${user.chance.pick(['BPM', 'Genre', 'Keys'])})`).click();
}

async function lookAround(user: User): Promise<void> {
  for (const path of ['/music/deleted-files', '/music/manage-folders', '/settings', '/music/my-music']) {
    await user.open(path);
  }
}

async function scan(user: User): Promise<void> {
  // The answer is not looked at: a scan that is refused because another is at work counts as done.
  await user.application.ask('library:scanStart');
}

async function pullDrive(user: User, works: Act['perform'][]): Promise<void> {
  if (!user.drive) return;
  // Not awaited yet, so that the drive goes while the work is under way. Afterwards the
  // application is asked to look at its drives and scans without this one.
  const work = user.chance.pick(works)(user);
  await someMoment(user, works);
  user.drive.pull();
  try {
    await work;
    await user.application.ask('volume:checkStatus');
    await scan(user);
  } finally {
    // Also after a failure, since later acts use the same drive. The second check lets the
    // application notice that it is back.
    user.drive.connect();
    await user.application.ask('volume:checkStatus');
  }
}

/** For edits of tags, one at which they are being written. */
async function someMoment(user: User, works: Act['perform'][]): Promise<void> {
  // Looks at the whole list, not at the work that was picked: a list with editTexts waits for the
  // writing and then up to 300 ms, any other up to 2 seconds. A list of edits without editTexts
  // would count as other work.
  const isEdit = works.includes(editTexts);
  if (isEdit) await untilWriting(user);
  await new Promise((resolve) => setTimeout(resolve, user.chance.whole(0, isEdit ? 300 : 2000)));
}

/** In the middle of something. */
async function cutPower(user: User, works: Act['perform'][]): Promise<void> {
  // The work is never awaited, as its answer may die with the application. Nothing stops it here
  // either, so what is left of it can run on after the new start.
  ignore(user.chance.pick(works)(user));
  await someMoment(user, works);
  await user.kill();
  await user.start();
}

async function restart(user: User): Promise<void> {
  await user.application.stop();
  await user.start();
}
