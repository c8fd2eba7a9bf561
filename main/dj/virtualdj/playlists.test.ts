/*
 * Runs the playlist reader and writer against real files in a temporary folder, with a mock
 * standing in where a change would make a backup. Each test starts with its own folder and a fresh
 * writer; the shared helpers build a list's text and read it back. Most checks compare the whole
 * file, so a change that touched anything beside its own entries would show. The reader also
 * serves to check what the writer has written.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { VirtualDJPlaylistReader } from './playlist-reader';
import { VirtualDJPlaylistWriter } from './playlist-writer';

let folder: string;
let list: string;
let writer: VirtualDJPlaylistWriter;
const createBackup = vi.fn();
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-lists-'));
  list = join(folder, 'House.vdjfolder');
  // The reset also drops the calls and the failing result of an earlier test, so that each one
  // starts with a backup that succeeds.
  createBackup.mockReset().mockResolvedValue({ success: true, backupId: 'saved' });
  // The lists lie outside this folder: the writer uses it only for the backup and for the drive,
  // which is its parent, here "/".
  writer = new VirtualDJPlaylistWriter('/VirtualDJ', { createBackup });
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Joined with CRLF, so that an exact comparison also shows whether the line ends around an edit
 * were kept.
 */
const playlist = (...songs: string[]) =>
  ['<?xml version="1.0"?>', '<VirtualFolder noDuplicates="yes">', ...songs, '</VirtualFolder>'].join('\r\n');
/**
 * The first and the third name the same file, with other quotes and other escapes, so a search has
 * to compare decoded paths. The second has an end tag of its own.
 */
const SONGS = [
  ` <song path="/Don't &amp; Do.mp3" size="7" idx="0" />`,
  ' <song path="/b.mp3" size="8"></song>',
  ` <song path='/Don&apos;t &#38; Do.mp3' />`,
];
const FILE = "/Don't & Do.mp3";
const read = () => readFileSync(list, 'utf8');

test('reads the lists of all folders, those further up first', async () => {
  const write = (name: string, text: string) => {
    mkdirSync(join(folder, name, '..'), { recursive: true });
    writeFileSync(join(folder, name), text);
  };
  write('A/Deep/C.vdjfolder', playlist(...SONGS, '<song size="1" />'));
  write('A/B.vdjfolder', '<VirtualFolder><song path="/a.mp3"/><song path="/b.mp3"/><song pa');
  write('A.vdjfolder', playlist());
  write('New.vdjfolder', '<VirtualFolder><FilterFolder Filter="top 100 nbplay" /></VirtualFolder>');
  write('Other.vdjfolder', '<Favorites />');
  write('Upper.VDJFOLDER', playlist(...SONGS));
  write('._A.vdjfolder', 'Mac OS X');
  const reader = new VirtualDJPlaylistReader(folder);
  const lists = (await reader.readAllPlaylists()).map(({ path, parentPath, trackPaths }) => [
    path,
    parentPath,
    trackPaths,
  ]);
  // Depth decides the order: 1, 2, then 3 names in the path. `New` is only a rule, `Other` has
  // another root, `Upper` has its extension in capitals and `._A` is dropped by its prefix. `A/B`
  // is cut off in its third song but keeps the two before it, and the song without a path adds
  // nothing to `C`.
  expect(lists).toEqual([
    ['A', null, []],
    ['A/B', 'A', ['/a.mp3', '/b.mp3']],
    ['A/Deep/C', 'A/Deep', [FILE, '/b.mp3', FILE]],
  ]);
  expect(await reader.readPlaylistFile(join(folder, 'New.vdjfolder'))).toMatchObject({ filter: 'top 100 nbplay' });
  // Counts files by name alone, so `New` and `Other` are in it beside the three lists above.
  expect((await reader.getAllPlaylistFiles()).length).toBe(5);
  expect(await new VirtualDJPlaylistReader(join(folder, 'none')).readAllPlaylists()).toEqual([]);
});

test('changes only the entries that it names, after a backup', async () => {
  writeFileSync(list, playlist(...SONGS));
  // `$$` and `$1` have a meaning in the replacement text of `String.replace`. They must arrive in
  // the file as they are.
  expect(await writer.updateTrackPath(list, FILE, '/A$$AP & $1.mp3')).toEqual({ success: true, backupId: 'saved' });
  const [, second, third] = SONGS as [string, string, string];
  const path = '"/A$$AP &amp; $1.mp3"';
  const changed = [` <song path=${path} size="7" idx="0" />`, second, ` <song path=${path} />`];
  expect(read()).toBe(playlist(...changed));

  writeFileSync(list, playlist(...SONGS));
  expect(await writer.removeTrack(list, FILE, true)).toEqual({ success: true });
  expect(read()).toBe(playlist(second, third));
  // One call only, since the removal above skipped its backup.
  expect(createBackup.mock.calls).toEqual([
    ['/VirtualDJ', "Update track path in House.vdjfolder: Don't & Do.mp3 -> A$$AP & $1.mp3"],
  ]);
  expect(await writer.removeTrack(list, '/none.mp3')).toMatchObject({
    error: 'Track not found in playlist: /none.mp3',
  });
});

// Position 0 goes behind the root's start tag and 1 behind the end of the first song. 2 equals the
// number of songs, so it goes before the end tag, as do 9 and the default of infinity.
test.each([
  [0, ['new', 'a', 'b']],
  [1, ['a', 'new', 'b']],
  [2, ['a', 'b', 'new']],
  [9, ['a', 'b', 'new']],
  [undefined, ['a', 'b', 'new']],
])('adds a song at position %s', async (position, paths) => {
  await writer.createPlaylist(list, 'House & "Deep"', [{ path: 'a', bpm: 127.5, title: 'Ä' }, { path: 'b' }]);
  expect(read()).toContain(' <song path="a" size="0" bpm="127.500000" title="Ä" />');
  expect(await writer.addTrack(list, { path: 'new', songLength: 60 }, position)).toMatchObject({ success: true });
  expect((await new VirtualDJPlaylistReader(folder).readPlaylistFile(list))?.trackPaths).toEqual(paths);
});

test('makes folders for a new list in its library, and none for a library whose drive has gone', async () => {
  const create = (library: string) =>
    new VirtualDJPlaylistWriter(library).createPlaylist(join(library, 'MyLists', 'Set', 'Intro.vdjfolder'), 'Intro');
  expect(await create(folder)).toMatchObject({ success: true });
  expect(await create(join(folder, 'USB', 'VirtualDJ'))).toMatchObject({ success: false });
  // `USB` must not appear either: the writer makes folders below the library, never the library
  // itself.
  expect(readdirSync(folder)).toEqual(['MyLists']);
});

// Cutting 10 characters leaves `</Virt` of the end tag. A root that closes itself has no inside to
// add to. An open `FilterFolder` is no song, so unlike an open song it stops every edit.
test.each([
  ['missing closing tag', playlist(...SONGS).slice(0, -10)],
  ['missing closing tag', '<VirtualFolder />'],
  ['missing root element', 'nothing'],
  ['Malformed song element', playlist('<FilterFolder>', ...SONGS)],
])('leaves a damaged list alone: %s', async (error, content) => {
  writeFileSync(list, content);
  expect(await writer.addTrack(list, { path: 'new' })).toMatchObject({
    success: false,
    error: expect.stringContaining(error),
  });
  expect(readFileSync(list).equals(Buffer.from(content))).toBe(true);
});

test('a damaged song hides none of the others and lets them be changed', async () => {
  const damaged = ' <song path="/open.mp3">';
  const [first, second, third] = SONGS as [string, string, string];
  writeFileSync(list, playlist(first, damaged, second, damaged, third));
  const paths = (await new VirtualDJPlaylistReader(folder).readPlaylistFile(list))?.trackPaths;
  expect(paths).toEqual([FILE, '/open.mp3', '/b.mp3', '/open.mp3', FILE]);
  expect(await writer.changePlaylist(list, [{ remove: '/b.mp3' }, { remove: FILE }])).toMatchObject({ success: true });
  // The first song left is open and seems to hold the second. `songsOf` lets it end behind its
  // start tag, so position 1 falls between the two and not behind both.
  expect(await writer.addTrack(list, { path: '/new.mp3' }, 1)).toMatchObject({ success: true });
  expect(await writer.removeTrack(list, '/open.mp3')).toMatchObject({ error: 'Malformed song element in playlist' });
  expect(read()).toBe(playlist(`${damaged}\n <song path="/new.mp3" size="0" />`, damaged));
});

// The byte E9 alone is "é" in Latin-1 but not valid UTF-8. Plain decoding would put a replacement
// character there and write that back, even though the edit concerns another song.
test('keeps bytes that are no character', async () => {
  const old = (...songs: string[]) => Buffer.from(playlist(...songs), 'latin1');
  writeFileSync(list, old('<song path="/a.mp3" artist="Zo\xe9" />', '<song path="/b.mp3" />'));
  expect(await writer.removeTrack(list, '/b.mp3')).toMatchObject({ success: true });
  expect(readFileSync(list).equals(old('<song path="/a.mp3" artist="Zo\xe9" />'))).toBe(true);
});

test('changes nothing when there is no backup', async () => {
  writeFileSync(list, playlist(...SONGS));
  createBackup.mockResolvedValue({ success: false, error: 'disk full' });
  expect(await writer.removeTrack(list, FILE)).toMatchObject({ success: false, error: 'Backup failed: disk full' });
  expect(read()).toBe(playlist(...SONGS));
  // The refusal comes before the file is opened for editing, so nothing else may lie beside the
  // list.
  expect(readdirSync(folder)).toEqual(['House.vdjfolder']);
});

test('finds the entries of a drive that name their files from its root, and keeps that form', async () => {
  const songs = [
    '<song path="\\Music\\a.mp3" />',
    '<song path="\\Music\\b.mp3" size="5" title="B" bpm="120" idx="1" />',
    '<song path="/other/c.mp3" />',
  ];
  writeFileSync(list, playlist(...songs));
  // The parent of this folder makes `/usb` the drive, so `\Music\a.mp3` stands for
  // `/usb/Music/a.mp3`.
  const onDrive = new VirtualDJPlaylistWriter('/usb/VirtualDJ', { createBackup });
  const changes = [
    { remove: join('/usb/Music/a.mp3') },
    { replace: join('/usb/Music/b.mp3'), by: { path: '/usb/New/d.mp3', fileSize: 7, title: 'D' } },
    { replace: '/other/c.mp3', by: { path: '/usb/e.mp3' } },
  ];
  // `b` keeps the form from the root and its `idx`, but loses its `bpm`, because the new song
  // gives none. `c` was named in full and stays so, although its new file lies on the drive.
  expect(await onDrive.changePlaylist(list, changes, true)).toMatchObject({ success: true, counts: [1, 1, 1] });
  expect(read()).toBe(
    playlist('<song path="\\New\\d.mp3" size="7" title="D" idx="1" />', '<song path="/usb/e.mp3" size="0" />'),
  );
});

test('makes each change on what the last one left', async () => {
  const songs = ['a', 'b', 'c'].map((name) => `<song path="/${name}.mp3" />`);
  writeFileSync(list, playlist(...songs));
  const changes = [
    { replace: '/a.mp3', by: { path: '/d.mp3' } },
    { replace: '/b.mp3', by: { path: '/d.mp3' } },
    { remove: '/c.mp3' },
    { remove: '/c.mp3' },
  ];
  // The first change puts `d` in the list, so the second finds it there and only takes out `b`,
  // which still counts as 1. The last finds no `c` any more and counts 0.
  expect(await writer.changePlaylist(list, changes)).toMatchObject({ success: true, counts: [1, 1, 1, 0] });
  expect(read()).toBe(playlist('<song path="/d.mp3" size="0" />'));
});
