import { Refusal } from '../../../common/refusal';
import { type Columns, guessColumns, readHeader } from './csv-columns';
import { toLimitedLines } from './lines';
import { parseTextPlaylist } from './parse-text';
import type { ParsedPlaylistTrack } from './parsed-playlist';

/** The surest first: names have commas, and some a semicolon. */
const DELIMITERS = ['\t', ';', ','] as const;
const LONGEST_LINE = 10_000;

interface Table {
  columns: Columns;
  rows: string[][];
}

export function parseCSV(text: string): ParsedPlaylistTrack[] {
  const lines = toLimitedLines(text);
  if (lines.some((line) => line.length > LONGEST_LINE)) throw new Refusal('playlist-line-length');
  const { columns, rows } = readTable(lines);
  // A list of one column is a list of songs as people write them.
  if (columns.artist === undefined)
    return parseTextPlaylist(rows.map((cells) => cells[columns.title] ?? '').join('\n'));
  return rows.flatMap((cells) => {
    const cellAt = (column: number | undefined) => (column === undefined ? '' : (cells[column] ?? ''));
    const [artist, title] = [cellAt(columns.artist), cellAt(columns.title)];
    const rawLine = [artist, title].filter(Boolean).join(' - ');
    return rawLine ? { artist, title, album: cellAt(columns.album), duration: cellAt(columns.duration), rawLine } : [];
  });
}

/** Whether a text without a name is a table. Commas alone say little: "Earth, Wind & Fire - September". */
export function isTable(lines: readonly string[]): boolean {
  if (lines.some((line) => line.length > LONGEST_LINE)) return false;
  if (findHeader(lines)) return true;
  const delimiter = evenDelimiter(lines);
  return delimiter !== undefined && !(delimiter === ',' && sampleOf(lines).some((line) => / [-–—] /.test(line)));
}

const sampleOf = (lines: readonly string[]) => lines.slice(0, 20);

/** What parts all lines into equally many cells. */
function evenDelimiter(lines: readonly string[]): string | undefined {
  return DELIMITERS.find((delimiter) => {
    const rows = sampleOf(lines).map((line) => parseCSVLine(line, delimiter));
    const width = rows[0]?.length ?? 0;
    // "A - B; C - D" are two songs.
    const areSongs = rows.flat().every((cell) => !cell || / [-–—] /.test(cell));
    return width > 1 && !areSongs && rows.every((cells) => cells.length === width);
  });
}

function readTable(lines: readonly string[]): Table {
  const header = findHeader(lines);
  if (!header) {
    const delimiter = evenDelimiter(lines) ?? commonDelimiter(lines[0] ?? '');
    const rows = toRows(lines, delimiter);
    return { columns: guessColumns(rows), rows };
  }
  const rows = toRows(lines.slice(header.place + 1), header.delimiter);
  return { columns: header.columns, rows: isSetHistory(header.cells) ? withoutEvening(rows, header) : rows };
}

interface Header {
  /** Some programs put a line of their own above it. */
  place: number;
  delimiter: string;
  /** In small letters. */
  cells: string[];
  columns: Columns;
}

function findHeader(lines: readonly string[]): Header | undefined {
  for (const [place, line] of lines.slice(0, 2).entries()) {
    const delimiter = commonDelimiter(line);
    const cells = parseCSVLine(line, delimiter);
    const columns = readHeader(cells);
    if (columns) return { place, delimiter, cells: cells.map((cell) => cell.toLowerCase()), columns };
  }
  return undefined;
}

const isSetHistory = (header: string[]) => ['start time', 'end time'].every((name) => header.includes(name));

/** The first row of a set history is the evening itself: it has a name and a time, but nobody plays it. */
function withoutEvening(rows: string[][], { columns, cells }: Header): string[][] {
  const [first = []] = rows;
  const isPlayed = [columns.artist, cells.indexOf('deck')].some((column) => first[column ?? -1]);
  return isPlayed ? rows : rows.slice(1);
}

function commonDelimiter(line: string): string {
  const counts = DELIMITERS.map((delimiter) => line.split(delimiter).length);
  return DELIMITERS[counts.indexOf(Math.max(...counts))] ?? ',';
}

const MOST_LINES_OF_A_CELL = 20;

/** A comment in quotation marks can run over several lines. */
function toRows(lines: readonly string[], delimiter: string): string[][] {
  const rows: string[][] = [];
  for (let place = 0; place < lines.length; place++) {
    const more = endsInQuotes(lines[place] ?? '', delimiter)
      ? countMore(lines.slice(place + 1, place + MOST_LINES_OF_A_CELL), delimiter)
      : 0;
    rows.push(parseCSVLine(lines.slice(place, place + 1 + more).join('\n'), delimiter));
    place += more;
  }
  return rows;
}

/** How many of the next lines still belong to a row that ends in quotation marks. None when these never end. */
function countMore(next: readonly string[], delimiter: string): number {
  for (const [place, line] of next.entries()) {
    const mark = findClosingMark(line, 0);
    if (mark < 0) continue;
    const behind = line.slice(mark + 1).replace(/^ +/, '');
    // This one begins a cell, so the other was forgotten to be closed, or is a letter.
    if (behind && !behind.startsWith(delimiter)) return 0;
    if (!behind || !endsInQuotes(behind.slice(delimiter.length), delimiter)) return place + 1;
  }
  return 0;
}

/** Whether the last cell of a line goes on in the next one. */
function endsInQuotes(line: string, delimiter: string): boolean {
  const opening = /[^\S\t]*"/y;
  let cell = 0;
  while (cell >= 0) {
    opening.lastIndex = cell;
    const mark = opening.test(line) ? findClosingMark(line, opening.lastIndex) : cell;
    if (mark < 0) return true;
    const end = line.indexOf(delimiter, mark);
    cell = end < 0 ? end : end + delimiter.length;
  }
  return false;
}

/** A doubled one is a letter. */
function findClosingMark(line: string, from: number): number {
  let mark = line.indexOf('"', from);
  while (mark >= 0 && line[mark + 1] === '"') mark = line.indexOf('"', mark + 2);
  return mark;
}

/** The cells of a line. Some stand in quotation marks, in which a doubled one is a letter. */
function parseCSVLine(line: string, delimiter: string): string[] {
  const plain = line.split(delimiter);
  // Apostrophes are far more often letters.
  if (plain.every((cell) => /^\s*'.*'\s*$/.test(cell)))
    return plain.map((cell) => cell.trim().slice(1, -1).replaceAll("''", "'").trim());

  const cells: string[] = [];
  let rest: string | undefined = line;
  while (rest !== undefined) {
    const quoted: RegExpExecArray | null = /^[^\S\t]*"((?:[^"]|"")*)"/.exec(rest);
    const start = quoted?.[0].length ?? 0;
    const end = rest.indexOf(delimiter, start);
    const behind = end < 0 ? rest.slice(start) : rest.slice(start, end);
    cells.push(((quoted?.[1] ?? '').replaceAll('""', '"') + behind).trim());
    rest = end < 0 ? undefined : rest.slice(end + delimiter.length);
  }
  return cells;
}
