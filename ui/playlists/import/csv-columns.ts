/** Where a table has what. */
export interface Columns {
  artist?: number;
  title: number;
  album?: number;
  duration?: number;
}

/** "TrackKey" and "Artist_Name(s)" as the words that they are made of. */
const toWords = (cell: string): string[] =>
  cell
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .replace(/\(s\)/g, '')
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);

const has = (words: string[], ...wanted: string[]) =>
  words.some((word) => wanted.includes(word) || wanted.includes(word.replace(/s$/, '')));

const ARTIST = ['artist', 'artiste', 'performer', 'band', 'interprète', 'interpret'];
const SONG = ['track', 'song', 'morceau', 'chanson', 'piste'];
const TITLE = ['title', 'name', 'titre', 'nom', 'titel'];
const ALBUM = ['album', 'release'];
const DURATION = ['duration', 'length', 'time', 'playtime', 'durée'];
/** What such a column holds is something about the song or its artist, but no name. */
const NO_NAME = ['uri', 'url', 'id', 'number', 'count', 'key', 'date', 'image', 'type', 'genre', 'path'];
const OTHER_NAMES = [
  ...ARTIST,
  ...ALBUM,
  ...DURATION,
  'playlist',
  'file',
  'folder',
  'label',
  'mix',
  'movement',
  'user',
];

/** How surely a column is the one that is looked for; 0 when it is not. */
type Judge = (words: string[]) => number;

const isArtist: Judge = (words) => {
  if (!has(words, ...ARTIST) || has(words, ...NO_NAME)) return 0;
  return has(words, ...ALBUM) ? 1 : 2;
};
const isTitle: Judge = (words) => {
  if (has(words, ...NO_NAME, ...OTHER_NAMES)) return 0;
  return (has(words, ...TITLE) ? 2 : 0) + (has(words, ...SONG) ? 1 : 0);
};
const isAlbum: Judge = (words) => (has(words, ...ALBUM) && !has(words, ...NO_NAME, ...ARTIST) ? 1 : 0);
const isDuration: Judge = (words) => (has(words, ...DURATION) && !has(words, 'start', 'end', 'tag', 'added') ? 1 : 0);

function findColumn(header: string[][], judge: Judge): number | undefined {
  const scores = header.map(judge);
  const best = Math.max(...scores);
  return best > 0 ? scores.indexOf(best) : undefined;
}

/** Words that stand beside these in a column's name. */
const FILLERS = ['s', 'of', 'the', 'main', 'original', 'full', 'de', 'du', 'la', 'le', 'l', 'des', 'der'];

/** Nothing when the cells are a song. "Time After Time" and "Pink Floyd, Time" are, and "Zac Brown Band, Your Song". */
export function readHeader(cells: string[]): Columns | undefined {
  const header = cells.map(toWords);
  const isName = (word: string) => has([word], ...ARTIST, ...SONG, ...TITLE, ...FILLERS);
  if (cells.length === 2 && !header.flat().every(isName)) return undefined;
  const artist = findColumn(header, isArtist);
  const title = findColumn(header, isTitle);
  // "!!! - Names" is a song by a band without a word in its name.
  const isOneWord = header[0]?.length === 1 && !cells[0]?.includes(' - ');
  if (cells.length === 1 && isOneWord && title === 0) return { title };
  if (artist === undefined || title === undefined) return undefined;
  return { artist, title, album: findColumn(header, isAlbum), duration: findColumn(header, isDuration) };
}

/** Without a header, the artist comes first. Numbers and times in all rows are neither of both. */
export function guessColumns(rows: string[][]): Columns {
  const sample = rows.slice(0, 20);
  const isText = (column: number) => sample.some((cells) => /[^\d:.,#\s-]/.test(cells[column] ?? ''));
  const [artist = 0, title, album] = (rows[0] ?? []).map((_cell, column) => column).filter(isText);
  return title === undefined ? { title: artist } : { artist, title, album };
}
