/*
 * Drives the application's window through the import of a song list and checks what comes of it. A
 * list is written or taken again from those kept on the user, matched in the window, and some of
 * its songs get files ticked or unticked. What is shown there is held against the choices that the
 * application remembers, and a crate made from the list is then held against those choices too.
 * Lists stay with the user between steps, so a list imported again puts choices from earlier steps
 * to the test. A mismatch is thrown as an error, which ends the step.
 */
import { writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { ElementHandle, Page } from 'puppeteer-core';
import type { PlaylistTrackAssociation } from '../../common/playlists';
import { songs as poolSongs } from '../../tests/pool-site/songs';
import { createUniversalPlaylist } from '../../ui/playlists/import/create-playlist';
import { parsePlaylistContent } from '../../ui/playlists/import/parse-playlist';
import type { ParsedPlaylistTrack } from '../../ui/playlists/import/parsed-playlist';
import { readCrate } from './dj-acts';
import { isDamaged } from './log';
import { choiceOf } from './told';
import type { User } from './user';

const PATIENCE_MS = 30_000;
/** The rows of files under the open song. */
const FILES = '.expansion-panel tr[data-index]';
/**
 * The button also exists while it is disabled, so finding it by its text alone would not mean that
 * it can be clicked.
 */
const OPEN_EXPORT = '::-p-xpath(//button[starts-with(., "Export (") and not(@disabled)])';

/** A list of songs as it was sent. */
export interface List {
  /**
   * Kept as text and not as a file, so that the same list can be sent again in a later step.
   */
  content: string;
  /**
   * Set for a playlist file and absent for pasted text; importPlaylist picks the page to open by
   * it.
   */
  fileName?: string;
}

/**
 * The id is what choices are remembered under; the other fields are those of the parsed line, and
 * track:match takes both together.
 */
interface Song extends Partial<ParsedPlaylistTrack> {
  id: string;
}

interface FileRow {
  name: string;
  isTicked: boolean;
}

/** Imports a list of songs, new or known, chooses files for some of them, and now and then makes it a crate. */
export async function importPlaylist(user: User): Promise<void> {
  // Until then, the progress of the start lies above every page and takes what is typed.
  await user.application.prepared();
  // The first import has to write a list. After that, about four in ten take up one that is
  // already there.
  if (user.playlists.length === 0 || user.chance.happens(0.6)) user.playlists.push(await writeList(user));
  const list = user.chance.pick(user.playlists);
  // The text goes through the interface's own parser here, so that the ids worked out below are
  // those that the window uses for the same list.
  const { tracks } = parsePlaylistContent(list.content, list.fileName);
  // Id and parsed line are joined by their place, which needs createUniversalPlaylist to keep the
  // order and the number of tracks.
  const songs = createUniversalPlaylist(tracks).tracks.map(({ id }, index) => ({ id, ...tracks[index] }));
  const page = await (list.fileName ? openFile(user, list) : paste(user, list));
  await page.locator('::-p-aria([name="Import Playlist"][role="button"])').click();
  await untilMatched(page);
  // indexOf finds the very object, which works because the songs picked come out of this same
  // array. The index is the row's place in the window.
  for (const song of user.some(songs, 3)) await chooseFiles(user, page, song.id, songs.indexOf(song));
  if (user.chance.happens(0.6)) await exportPlaylist(user, page, songs);
}

/** Some songs of the library, some that the record pools have, and one that nobody has: as a text, or a playlist file. */
async function writeList(user: User): Promise<List> {
  // A song without a title or a first artist cannot be written as a line, and a damaged one cannot
  // be expected to match.
  const owned = (await user.presentTracks()).flatMap(({ filePath, tags }) =>
    tags?.title && tags.artist?.[0] && !isDamaged(filePath) ? { artist: tags.artist[0], title: tags.title } : [],
  );
  // At most 8 owned songs, 3 of the pools and one that cannot be found, so a list is never empty
  // even if the library is.
  const wanted = [...user.some(owned, 8), ...user.some(poolSongs, 3), { artist: 'Nobody', title: 'Nowhere' }];
  const lines = wanted.map(({ artist, title }) => `${artist} - ${title}`);
  if (user.chance.happens(0.5)) return { content: lines.join('\n') };
  // Windows line ends and a path on a drive D: make it look like a file from another computer, so
  // that the path cannot lead to the song and artist and title must.
  const entries = lines.map((line) => `#EXTINF:200,${line}\r\nD:\\${line}.mp3`);
  return { content: ['#EXTM3U', ...entries].join('\r\n'), fileName: 'From a friend.m3u8' };
}

async function paste(user: User, { content }: List): Promise<Page> {
  const page = await user.open('/playlists/import-text');
  // The click gives the field the focus; without it the text would go nowhere.
  await page.locator('textarea').click();
  // Puts the whole text in at once, without a key press for each letter or line end.
  await page.keyboard.sendCharacter(content);
  return page;
}

async function openFile(user: User, { content, fileName = '' }: List): Promise<Page> {
  const path = join(user.home, fileName);
  // Written anew each time, since all such lists share one file name and a later one replaces the
  // earlier.
  writeFileSync(path, content);
  const page = await user.open('/playlists/import-file');
  const chooser = (await page.waitForSelector('input[type=file]')) as ElementHandle<HTMLInputElement>;
  await chooser.uploadFile(path);
  return page;
}

/**
 * Runs in the window, so it can use nothing from outside itself. A disabled button counts as well:
 * matching can end without anything to export.
 */
const isMatched = () =>
  [...document.querySelectorAll('button')].some(({ textContent }) => textContent?.startsWith('Export ('));

async function untilMatched(page: Page): Promise<void> {
  await page.waitForFunction(isMatched, { timeout: PATIENCE_MS });
}

/** Ticks or unticks one of a song's files. All of them must be ticked as the user left them, in whatever list that was. */
async function chooseFiles(user: User, page: Page, songId: string, index: number): Promise<void> {
  // Rows inside an open panel carry data-index too, so they are left out here; otherwise a file's
  // row could be taken for the song's.
  const opener = page.locator(`tr[data-index="${index}"]:not(${FILES}) > td > button[aria-expanded]`);
  await opener.click();
  await page.waitForSelector('.expansion-panel input');
  const rows = await page.$$eval(FILES, readFiles);
  // Must be read before the click: newChoice finds the new one by what differs from this.
  const before = await readChoices(user, songId);
  const names = new Map((await user.tracks()).map(({ id, filePath }) => [id, basename(filePath)]));
  for (const { localTrackId, isSelected } of before) {
    // The window shows names without folders. If two rows share a name, or the track has left the
    // library, nobody can say which row is meant, and the choice is passed over.
    const [row, ...others] = rows.filter(({ name }) => name === names.get(localTrackId));
    if (row && others.length === 0 && row.isTicked !== isSelected)
      throw new Error(`${row.name} was ${isSelected ? 'chosen' : 'refused'}, and is shown otherwise`);
  }
  const [chosen] = user.some([...rows.keys()], 1);
  // Compared with undefined because 0 is the first row, and a song without files has no row to
  // choose.
  if (chosen !== undefined) {
    // Which file the click will hit is known here only by its row, so the doubt is told without a
    // track id; the id comes with the remembered choice.
    user.told.doubt(choiceOf(songId, ''));
    await page.locator(`.expansion-panel tr[data-index="${chosen}"] input`).click();
    const { localTrackId, isSelected } = await newChoice(user, songId, before);
    // The row's state was read before the click, so a ticked file (true) must now be remembered as
    // false, and the other way round.
    if (isSelected === rows[chosen]?.isTicked) throw new Error(`A click did not change ${rows[chosen]?.name}`);
    // The click has already done the work, so there is no request left to wait for.
    await user.told.tell(choiceOf(songId, localTrackId), String(isSelected), Promise.resolve());
  }
  // Closes the panel again. The selectors above search the whole page and would find this song's
  // files when the next song is opened.
  await opener.click();
}

/** Runs in the window. */
function readFiles(rows: Element[]): FileRow[] {
  // The column is looked up by its heading, so the name is still found when columns stand in
  // another order.
  const heads = [...(rows[0]?.closest('table')?.querySelectorAll<HTMLElement>('thead th') ?? [])];
  const place = heads.findIndex(({ dataset }) => dataset.column === 'fileName');
  return rows.map((row) => ({
    name: row.children[place]?.textContent ?? '',
    isTicked: row.querySelector('input')?.checked ?? false,
  }));
}

const readChoices = (user: User, songId: string) =>
  user.application.ask('playlist-association:getBulk', { playlistTrackIds: [songId] });

async function newChoice(user: User, songId: string, before: PlaylistTrackAssociation[]) {
  // The click returns before the choice is stored, so it is asked for every 50 ms until it shows
  // or the patience runs out.
  for (const limit = Date.now() + PATIENCE_MS; Date.now() < limit; await setTimeout(50)) {
    // Compares all fields, so an old choice that was turned round counts as new, not just one for
    // a file without any choice before.
    const isNew = (choice: PlaylistTrackAssociation) => !before.some((old) => isDeepStrictEqual(old, choice));
    const found = (await readChoices(user, songId)).find(isNew);
    if (found) return found;
  }
  throw new Error(`A choice was not remembered for ${songId}`);
}

/** The crate must hold the files that the user chose, and none that they refused. */
async function exportPlaylist(user: User, page: Page, songs: Song[]): Promise<void> {
  // Without an enabled button there is nothing to export, which is no fault.
  const [button] = await page.$$(OPEN_EXPORT);
  if (!button) return;
  await button.click();
  // The crate is read back by this name, so it should not be that of an earlier one.
  const name = `List ${user.chance.whole(1, 1e6)}`;
  // Three clicks select the name that is proposed, so that typing replaces it instead of adding to
  // it.
  await page.locator('[role=dialog] input').click({ count: 3 });
  await page.keyboard.type(name);
  await page.locator('::-p-xpath(//button[contains(., " targets)") and not(@disabled)])').click();
  await page.locator('::-p-aria([name="Done"][role="button"])').click();
  const crate = await readCrate(user, name);
  // Files that are away now, as on a pulled drive, are missing from this map and are not checked
  // below.
  const there = new Map((await user.presentTracks()).map(({ id, filePath }) => [id, filePath]));
  // Asks for all songs of the list, so choices made in earlier steps count as well as those of
  // this one.
  const choices = await Promise.all(songs.map(({ id }) => readChoices(user, id)));
  for (const { playlistTrackId, localTrackId, isSelected } of choices.flat()) {
    const path = there.get(localTrackId);
    // Chosen and there (true, true) is right, and so is refused and not there (false, false). What
    // goes on from here is a mismatch.
    if (!path || crate.has(path) === isSelected) continue;
    if (isSelected) throw new Error(`Chosen, but not in the crate "${name}": ${path}`);
    // It may stand there for another song of the list.
    const others = songs.filter(({ id }) => id !== playlistTrackId);
    // One file can match two songs of a list. Refused for the one, it may still be in the crate
    // for the other, so it is a fault only if no other song matches it.
    const found = await Promise.all(others.map((song) => user.application.ask('track:match', song)));
    if (!found.flat().some(({ id }) => id === localTrackId))
      throw new Error(`Refused, but in the crate "${name}": ${path}`);
  }
}
