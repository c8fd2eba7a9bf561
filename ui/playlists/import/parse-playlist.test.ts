/*
 * Follows playlists from their text or bytes to the songs read from them, and on to what is done
 * with these: keepCorrections carries the user's changes over to a new reading, and
 * createUniversalPlaylist gives the songs their ids. Most tests are tables of inputs beside the
 * songs expected, each song written as "artist | title". A song without an artist therefore begins
 * with a space and a bar, as in " | Harbour".
 */
import { expect, it } from 'vitest';
import { createUniversalPlaylist } from './create-playlist';
import { keepCorrections, swapped } from './keep-corrections';
import { parsePlaylistContent, parsePlaylistFile } from './parse-playlist';

/**
 * Without a file name the format has to be told from the text itself.
 */
const songsOf = (text: string, fileName?: string) =>
  parsePlaylistContent(text, fileName).tracks.map(({ artist, title }) => `${artist} | ${title}`);
const file = (name: string, bytes: Uint8Array<ArrayBuffer>) => new File([bytes], name);
const textFile = (name: string, text: string) => file(name, new TextEncoder().encode(text));

const HARBOUR = 'Blue Canal | Harbour';
/**
 * The comma in the title is the point: a reader that parts cells at every comma would lose half of
 * it.
 */
const RAIN = 'Mira Oto | Rain, Rain';
const BOTH = [HARBOUR, RAIN];

// All these tables hold the same two songs, so one expectation serves them all. Two have a line
// above their header, which findHeader gets past because it tries the first two lines. The evening
// of the DJ program has neither artist nor deck and is dropped as a row. The table without a
// header has its columns guessed from its cells.
it.each([
  [
    'a streaming service',
    `Track URI,Track Name,Artist URI(s),Artist Name(s),Album Name,Album Artist Name(s),Track Number,Track Duration (ms)
s:1,Harbour,s:2,Blue Canal,Lights,Various,1,2000
s:3,"Rain, Rain",s:4,Mira Oto,Water,Mira Oto,7,2000`,
  ],
  [
    'a mover of playlists',
    `Track name,Artist name,Album,Playlist name,Type,ISRC
"Harbour","Blue Canal","Lights","Mine","Playlist","X1"
"Rain, Rain","Mira Oto","Water","Mine","Playlist","X2"`,
  ],
  ['one with semicolons', 'title;artist;album;isrc\nHarbour;Blue Canal;Lights;X1\nRain, Rain;Mira Oto;Water;X2'],
  ['a spreadsheet', 'sep=;\nArtist;Title\nBlue Canal;Harbour\nMira Oto;"Rain, Rain"'],
  [
    'a listener',
    `Shazam Library
Index,TagTime,Title,Artist,URL,TrackKey
1,2026-12-31,"Harbour","Blue Canal",https://x.example/1,1
2,2026-12-31,"Rain, Rain","Mira Oto",https://x.example/2,2`,
  ],
  [
    'a DJ program, with its evening',
    `name,artist,start time,end time,playtime,deck
"31.12.2026","","20:00:00","02:00:00","6:00:00",""
"Harbour","Blue Canal","20:00:00","20:03:00","0:03:00","1"
"Rain, Rain","Mira Oto","20:03:00","20:06:00","0:03:00","2"`,
  ],
  ['nobody, without a header', '1,Blue Canal,Harbour,3:45\n2,Mira Oto,"Rain, Rain",4:01'],
  ['German software', 'Titel;Interpret;Album\nHarbour;Blue Canal;Tides\nRain, Rain;Mira Oto;Sum'],
  ['French software', 'Titre;Artiste;Durée\nHarbour;Blue Canal;3:45\nRain, Rain;Mira Oto;4:01'],
])('reads the table of %s', (_case, text) => {
  expect(songsOf(text, 'list.csv')).toEqual(BOTH);
});

it.each([
  ['#\tArtwork\tTrack Title\tArtist\tAlbum\n1\t\tHarbour\tBlue Canal\tLights\n2\t\tRain, Rain\tMira Oto\t'],
  ['Name\tArtist\tComposer\tAlbum\tTrack Number\rHarbour\tBlue Canal\t\tLights\t3\rRain, Rain\tMira Oto\t\t\t'],
])('reads a table in a text file, in UTF-16', async (text) => {
  const letters = Uint16Array.from(`\ufeff${text}`, (letter) => letter.charCodeAt(0));
  const { tracks, format } = await parsePlaylistFile(file('list.txt', new Uint8Array(letters.buffer)));
  // The file is named .txt, so its content has to outweigh its ending here.
  expect(format).toBe('csv');
  expect(tracks.map(({ artist, title }) => `${artist} | ${title}`)).toEqual(BOTH);
});

// In the case with "Sum, the quotation mark is never closed. countMore finds the next mark at the
// start of the following line with Mira behind it instead of a delimiter, so it adds no lines: the
// mark stays a letter and Mira keeps a row of her own. The comment "two\nlines" does close, and
// its two lines become one row.
it.each([
  ['Pink Floyd,Time\nABBA,Fernando', ['Pink Floyd | Time', 'ABBA | Fernando']],
  ['Time After Time\nHarbour', [' | Time After Time', ' | Harbour']],
  ['Song\nHarbour', [' | Harbour']],
  ['Zac Brown Band,Your Song\nABBA,Fernando', ['Zac Brown Band | Your Song', 'ABBA | Fernando']],
  ['Earth, Wind & Fire;September\nABBA;Fernando', ['Earth, Wind & Fire | September', 'ABBA | Fernando']],
  ["Guns N' Roses,Sweet Child O' Mine", ["Guns N' Roses | Sweet Child O' Mine"]],
  ["'Blue Canal','Don''t'", ["Blue Canal | Don't"]],
  ['Blue Canal,"The ""Best"" 7"" Mix"', ['Blue Canal | The "Best" 7" Mix']],
  ['-Ada,=Sum', ['-Ada | =Sum']],
  ['Artist,Title,Comment\nAda,Sum,"two\nlines"\nMira,Rain,', ['Ada | Sum', 'Mira | Rain']],
  ['Artist\tAlbum\tTitle\nAda\t\t"Sum"', ['Ada | Sum']],
  ['Ada,"Sum\n"Mira","Rain"', ['Ada | "Sum', 'Mira | Rain']],
  ['Mira Oto - Rain\nAda - Sum', ['Mira Oto | Rain', 'Ada | Sum']],
])('reads the table %j', (text, expected) => {
  expect(songsOf(text, 'list.csv')).toEqual(expected);
});

// Numbers are judged by the whole list in stripListMarks. In "1 Blue Canal" above "2 Mira Oto"
// both lines count on, and 2 is more than 0.7 × 2 = 1.4, so the numbers go. With "2 Unlimited", "3
// Doors Down" and "Ada" also 2 lines count on, but 2 is less than 0.7 × 3 = 2.1, so the names stay
// whole. "3. 3 Doors Down" loses one number and no more.
it.each([
  ['bullets, numbers and times', '• Blue Canal - Harbour 3:45\n2. [00:03:45] Mira Oto – Rain, Rain', BOTH],
  ['numbers in every form', '1. Blue Canal - Harbour\n2 - Mira Oto - Rain, Rain\n3: Ada: Sum', [...BOTH, 'Ada | Sum']],
  ['a numbered list', '1 Blue Canal - Harbour\n2 Mira Oto - Rain, Rain', BOTH],
  [
    'a message round a list',
    'Hi Kim\nhere they are\n1. Blue Canal - Harbour\n2. Mira Oto - Rain, Rain\nAda - Sum\nSee you! 🎉',
    [...BOTH, 'Ada | Sum'],
  ],
  [
    'numbers that are names',
    '50 Cent - Harbour\n311 - Down\n1. 2 Unlimited - No',
    ['50 Cent | Harbour', '311 | Down', '2 Unlimited | No'],
  ],
  [
    'numbers that are names beside each other',
    '2 Unlimited - No\n3 Doors Down - Here\nAda - Sum',
    ['2 Unlimited | No', '3 Doors Down | Here', 'Ada | Sum'],
  ],
  [
    'a number before one that is a name',
    '1. Ada - Sum\n2. 2 Unlimited - No\n3. 3 Doors Down - Here',
    ['Ada | Sum', '2 Unlimited | No', '3 Doors Down | Here'],
  ],
  [
    'a copied table with commas',
    'Earth, Wind & Fire\tSeptember\nABBA\tFernando',
    ['Earth, Wind & Fire | September', 'ABBA | Fernando'],
  ],
  [
    'a chat',
    `[31.12.26, 20:15:09] Anna: My list:
[31.12.26, 20:15:20] Anna: Blue Canal - Harbour
12/31/26, 8:16 PM - Ben: 🎵 Mira Oto - Rain, Rain
[8:17 PM, 12/31/2026] Ben: Ada - Sum
https://x.example/list`,
    [...BOTH, 'Ada | Sum'],
  ],
  [
    'songs with their links, and a set of songs played together',
    '1. Blue Canal - Harbour - https://x.example/1\n2. https://x.example/2\nw/ Mira Oto - Rain, Rain (https://x.example/3)',
    BOTH,
  ],
  ['names with commas', 'Earth, Wind & Fire - September', ['Earth, Wind & Fire | September']],
  ['two songs in a line', 'Blue Canal - Harbour, Mira Oto - Rain', [HARBOUR, 'Mira Oto | Rain']],
  ['songs with semicolons', 'Blue Canal - Harbour; Mira Oto - Rain;', [HARBOUR, 'Mira Oto | Rain']],
  ['a version behind the title', 'ABBA — Fernando - Remastered 2011', ['ABBA | Fernando - Remastered 2011']],
  ['a title that is a time', 'Jay-Z - 4:44', ['Jay-Z | 4:44']],
  ['a name with a hyphen', 'Jay-Z Harbour\nAC/DC: Rain', [' | Jay-Z Harbour', 'AC/DC | Rain']],
  [
    'titles in brackets',
    'Mira Oto (Rain)\nHarbour (Radio Edit)\n"Rain" Mira Oto\n“Sum” by Ada',
    ['Mira Oto | Rain', ' | Harbour (Radio Edit)', 'Mira Oto | Rain', 'Ada | Sum'],
  ],
  ['songs by somebody', '1. Harbour by Blue Canal\n2. Stand by Me by Ada', [HARBOUR, 'Ada | Stand by Me']],
  ['titles with "by"', 'Stand by Me\nRain', [' | Stand by Me', ' | Rain']],
  ['a heading', 'Artist - Title\nBlue Canal - Harbour', [HARBOUR]],
  ['a table that was copied', 'Blue Canal\tHarbour\nMira Oto\tRain, Rain', BOTH],
])('reads %s in a text', (_case, text, expected) => {
  expect(songsOf(text)).toEqual(expected);
});

it('reads what players write, with paths of all systems', () => {
  const text = `#EXTM3U
#EXTINF:355,Blue Canal - Harbour - Live
C:\\Music\\x.mp3
#EXTINF:-1,Rain
/Volumes/Gig/Mira Oto - Rain.mp3
D:\\Music\\03 - ABBA - Fernando.flac
../Music/50 Cent - In.mp3
file:///Music/Caf%C3%A9%20%C3%89t%C3%A9%20-%20Plage.mp3
abba_-_waterloo.mp3
blue_canal-harbour.mp3`;
  const { tracks } = parsePlaylistContent(text, 'list.M3U8');
  // "Rain" takes its artist from the file name, since both titles agree. "03 - " goes for its
  // leading zero, while "50 Cent" keeps its number because not all names in this list begin with
  // one.
  expect(tracks.map(({ artist, title }) => `${artist} | ${title}`)).toEqual([
    'Blue Canal | Harbour - Live',
    'Mira Oto | Rain',
    'ABBA | Fernando',
    '50 Cent | In',
    'Café Été | Plage',
    'abba | waterloo',
    'blue canal | harbour',
  ]);
  expect(tracks[0]).toMatchObject({ duration: 355, path: 'C:\\Music\\x.mp3', rawLine: 'Blue Canal - Harbour - Live' });
  // Here all three names begin with a number, so 12 and 7 go as well, though they have no leading
  // zero.
  expect(songsOf('01 Harbour.mp3\n12 Rain.mp3\n7 Sum.mp3', 'a.m3u')).toEqual([' | Harbour', ' | Rain', ' | Sum']);
});

it('reads the letters of older systems and of macOS', async () => {
  // Each letter becomes one byte, ö for example 0xF6. That is not valid UTF-8, so the strict
  // decoder throws and decodeText falls back to windows-1252.
  const windows = Uint8Array.from('Björk - Jóga', (letter) => letter.charCodeAt(0));
  const { tracks } = await parsePlaylistFile(file('old.txt', windows));
  expect(tracks[0]).toMatchObject({ artist: 'Björk', title: 'Jóga' });
  // NFD writes ö as an o and a separate accent. toLines joins them again, without which the names
  // would look alike and still not be equal.
  const decomposed = await parsePlaylistFile(textFile('mac.txt', 'Björk - Jóga'.normalize('NFD')));
  expect(decomposed.tracks[0]?.artist).toBe('Björk');
});

it('finds no songs in a picture that is named like a playlist', async () => {
  const { tracks } = await parsePlaylistFile(
    file('cover.m3u', Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0, 0)),
  );
  expect(tracks).toEqual([]);
});

it('says why a file cannot be read', async () => {
  // Its bytes can never be had, so the message about the size also shows that the size is checked
  // before anything is read. With a size of 1 the same object gets past that check, and the
  // rejected read has to come back as an error in the result.
  const tooBig = { name: 'a.csv', size: 11 * 1024 * 1024, arrayBuffer: () => Promise.reject(new Error('gone')) };
  const errorOf = async (name: string, content: Promise<{ errors?: { error: string }[] }>) => [
    name,
    (await content).errors?.map(({ error }) => error),
  ];
  expect(await errorOf('size', parsePlaylistFile(tooBig))).toEqual([
    'size',
    ['File size 11.0MB exceeds limit of 10MB'],
  ]);
  expect(await errorOf('gone', parsePlaylistFile({ ...tooBig, size: 1 }))).toEqual([
    'gone',
    ['Failed to read file: gone'],
  ]);
  // One character more than a line of a table may have.
  expect(parsePlaylistContent(`a,b\n${'x'.repeat(10_001)}`, 'a.csv').errors?.[0]?.error).toBe(
    'Failed to parse csv file: Line too long. Maximum length is 10000 characters',
  );
});

// The sizes are chosen around the limits. The quotes make 48,001 lines and about 7.9 million
// characters, which is under both limits, so they are really parsed. The 50,001 files are one too
// many. A million commas are too long for a line of a table, but in a text without a name this
// only means that it is no table, and one song comes out.
it.each([
  ['a million commas', ','.repeat(1_000_000), 1, undefined],
  ['quotes that never end', `a,b\n${`a,"${'x'.repeat(160)}\n`.repeat(48_000)}`, 48_001, undefined],
  ['a song with a long gap', `Mira Oto${' '.repeat(300_000)}- Rain`, 1, undefined],
  [
    'too many files',
    `#EXTM3U\n${'a\n'.repeat(50_001)}`,
    0,
    'Failed to parse m3u file: Too many lines. Maximum is 50000 lines',
  ],
])('does not hang at %s', (_case, text, count, error) => {
  const { tracks, errors } = parsePlaylistContent(text);
  expect([tracks.length, errors?.[0]?.error]).toEqual([count, error]);
});

it('keeps what the user corrected when the text is changed', () => {
  const read = (text: string) => parsePlaylistContent(text).tracks;
  // Both songs are shown swapped, and the second has its artist corrected as well. It still counts
  // as a swap, because its title is the artist that was read.
  const before = read('Harbour - Blue Canal\nRain - Mira Otto').map((song, index) => ({
    read: song,
    shown: { ...swapped(song), ...(index === 1 && { artist: 'Mira Oto' }) },
  }));
  const songs = keepCorrections(read('Harbour - Blue Canal\nRain - Mira Otto\nSum - Ada'), before);
  // The new line "Sum - Ada" has no correction of its own. It is swapped because 2 of 2 earlier
  // songs were, which is more than half.
  expect(songs.map(({ artist, title }) => `${artist} | ${title}`)).toEqual([HARBOUR, 'Mira Oto | Rain', 'Ada | Sum']);
  const others = read('ABBA - Fernando');
  // With no line in common the very same array has to come back, not an equal copy.
  expect(keepCorrections(others, before)).toBe(others);
});

it('makes a playlist whose songs are known again in the next one', () => {
  const rows = ["Mira Oto - Don't <3", 'blue canal - HARBOUR', 'Blue Canal - Harbour', 'Rain'].join('\n');
  // A blank name gives way to the default one, and the last argument begins the id of the
  // playlist.
  const first = createUniversalPlaylist(parsePlaylistContent(rows).tracks, ' ', 'text');
  expect(first.data).toMatchObject({ name: 'Imported Playlist', id: expect.stringMatching(/^text-\d+$/) });
  expect(first.tracks[0]?.name).toBe("Don't <3");
  expect(first.tracks[3]?.artist_ids).toEqual([]);
  const [, harbour, again] = first.tracks.map(({ id }) => id);
  // The two spellings differ in their capitals alone and count as one song, so the second gets
  // ":2" to keep the ids in the list apart.
  expect(again).toBe(`${harbour}:2`);
  const second = createUniversalPlaylist(parsePlaylistContent('Blue Canal,Harbour', 'a.csv').tracks);
  // The id hangs on the names, not on the place or the format: this song was second in a text and
  // is first in a table.
  expect(second.tracks[0]?.id).toBe(harbour);
});
