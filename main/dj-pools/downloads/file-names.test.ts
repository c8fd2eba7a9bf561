/*
 * Checks the functions that name a download, infer its kind and lyrics from words, and tell
 * whether a path's drive is there. They work on plain values, so tables of input and expected
 * result suffice.
 */
import { expect, it } from 'vitest';
import { freeNames, inferFileType, inferLyricsVersion, sanitizeFilename } from './file-names';
import { isPathReachable } from './output-router';

// The ending is split off first: "..mp3" leaves only a dot, which is trimmed away, so "download"
// steps in. ".abcdef" is too long for an ending and stays part of the name. The limit of 200
// counts bytes: "é" takes two, so 100 remain.
it.each([
  ['Artist: Title?.MP3', 'Artist- Title.mp3'],
  ['a / b -- c.wav', 'a - b - c.wav'],
  ['a\u0000\tb', 'a b'],
  ['a\u202e3pm\u007f.exe', 'a 3pm.exe'],
  ['..mp3', 'download.mp3'],
  ['???', 'download.bin'],
  ['name.abcdef', 'name.abcdef'],
  ['CON.mp3', '_CON.mp3'],
  ['con.fusion - Song.mp3', '_con.fusion - Song.mp3'],
  ['Console.mp3', 'Console.mp3'],
  [`${'é'.repeat(300)}.mp3`, `${'é'.repeat(100)}.mp3`],
])('saves %s as %s', (name, saved) => expect(sanitizeFilename(name)).toBe(saved));

it('tells versions apart before it counts', () => {
  // The generator never ends, so only three names are drawn.
  const take = (name: string, label: string) => {
    const names = freeNames(name, label);
    return [names.next().value, names.next().value, names.next().value];
  };
  expect(take('A - B.mp3', 'Clean')).toEqual(['A - B.mp3', 'A - B (Clean).mp3', 'A - B (Clean) (2).mp3']);
  // The label is in the name already, so counting starts at once.
  expect(take('A - B (Clean).mp3', 'Clean')).toEqual([
    'A - B (Clean).mp3',
    'A - B (Clean) (2).mp3',
    'A - B (Clean) (3).mp3',
  ]);
  // The label is cleaned like the name, since a slash would split the path.
  expect(take('A - B?.mp3', 'Clean / HD')[1]).toBe('A - B (Clean - HD).mp3');
  expect(take('A - B.mp3', '')).toEqual(['A - B.mp3', 'A - B (2).mp3', 'A - B (3).mp3']);
});

// "Clean" is tested before "dirty", so it wins where both occur. Lyrics go by the label alone:
// "Cleaner" in a title counts for nothing.
it.each([
  ['Extended Clean', 'Song', 'audio', 'clean'],
  ['Explicit Intro', 'Song', 'audio', 'dirty'],
  ['Dirty / Clean', 'Song', 'audio', 'clean'],
  ['', 'Song [Official MusicVideo]', 'video', undefined],
  ['HD', 'Cleaner', 'video', undefined],
])('knows the version "%s" of "%s"', (variantLabel, title, fileType, lyrics) => {
  expect(inferFileType({ variantLabel, title })).toBe(fileType);
  expect(inferLyricsVersion({ variantLabel })).toBe(lyrics);
});

it('goes by the innermost drive that holds a folder', () => {
  const drives = [
    { mountPath: '/', isOnline: true },
    { mountPath: '/Volumes/Gig', isOnline: false },
  ];
  // "/Volumes/Gig 2" merely begins with the same letters as the offline drive; it lies on "/",
  // which is online.
  const reachable = ['/home', '/Volumes/Gig', '/Volumes/Gig/Music', '/Volumes/Gig 2'].map((path) =>
    isPathReachable(path, drives),
  );
  expect(reachable).toEqual([true, false, false, true]);
  expect(isPathReachable('/home', [])).toBe(true);
});
