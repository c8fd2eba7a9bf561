/*
 * Finds the column entries that a new crate starts with. The sources are tried in a fixed order,
 * and the first to give at least one column decides alone; nothing is mixed. Columns from the
 * library are built anew with the crate's names and text ending, while those from files keep their
 * stored form.
 */
import { readFile } from 'node:fs/promises';
import { logger } from '../../logger';
import type { SystemPlaces } from '../system-places';
import { SeratoCrateReader } from './crate-reader';
import { seratoDatabasePath, seratoSqlitePath } from './serato-folders';
import { visibleColumns } from './sqlite-containers';
import { SeratoSqliteWriter } from './sqlite-writer';
import { containerEntry, parseEntries, type SeratoTlvEntry, type TextEnd, textEntry, textIn } from './tlv';

/** Serato's library names some columns in another way than its crates. */
const CRATE_NAMES: Record<string, string | undefined> = {
  name: 'song',
  length_ms: 'length',
  time_added: 'added',
  file_directory: 'location',
  file_name: 'filename',
  dj_play_count: 'playcount',
  comments: 'comment',
};

const DEFAULT_COLUMNS: [name: string, width: number][] = [
  ['song', 558],
  ['artist', 302],
  ['album', 416],
  ['genre', 251],
  ['bpm', 0],
  ['key', 0],
  ['comment', 257],
  ['added', 0],
  ['length', 0],
  ['label', 0],
];

/** The entries for the columns of a new crate: as the user has them elsewhere, or else those that Serato begins with. */
export async function readColumnTemplate(
  volumePath: string,
  places: SystemPlaces,
  textEnd: TextEnd,
): Promise<SeratoTlvEntry[]> {
  // Functions, so that a later source is read only when those before it gave nothing.
  const sources: [name: string, read: () => Promise<SeratoTlvEntry[]>][] = [
    ['Serato v4 SQLite template', () => columnsOfLibrary(places, textEnd)],
    ['database V2', () => columnsOfFile(seratoDatabasePath(volumePath))],
    ['existing crates', () => columnsOfCrates(new SeratoCrateReader(volumePath))],
  ];
  for (const [name, read] of sources) {
    try {
      const columns = await read();
      logger.debug(`Read ${columns.length} columns from ${name}`);
      if (columns.length > 0) return columns;
    } catch (error) {
      // A source that fails counts like an empty one. As the defaults need no reading, a crate
      // gets columns in any case.
      logger.debug(`Could not read columns from ${name}:`, error);
    }
  }
  return DEFAULT_COLUMNS.map((column) => columnEntry(column, textEnd));
}

async function columnsOfLibrary(places: SystemPlaces, textEnd: TextEnd): Promise<SeratoTlvEntry[]> {
  const template = await new SeratoSqliteWriter(seratoSqlitePath(places), places).readColumnTemplate();
  const columns = template ? visibleColumns(template) : [];
  // A name without an entry in the table stays as it is, and a width that is no number becomes 0:
  // `length_ms` with "120" gives `length` and 120.
  return columns.map(({ name, width }) =>
    columnEntry([CRATE_NAMES[name] ?? name, Number.parseInt(width, 10) || 0], textEnd),
  );
}

/** Taken over as they stand, with whatever else Serato keeps of a column. */
async function columnsOfFile(path: string): Promise<SeratoTlvEntry[]> {
  return parseEntries(await readFile(path)).filter((entry) => entry.tag === 'ovct' && textIn(entry, 'tvcn'));
}

async function columnsOfCrates(crates: SeratoCrateReader): Promise<SeratoTlvEntry[]> {
  // The first crate with columns decides. One that cannot be read ends this source, and the
  // defaults follow.
  for (const file of await crates.findCrateFiles()) {
    const columns = await columnsOfFile(file);
    if (columns.length > 0) return columns;
  }
  return [];
}

function columnEntry([name, width]: [name: string, width: number], textEnd: TextEnd): SeratoTlvEntry {
  const data = Buffer.alloc(4);
  // Kept within 32 bits, since `writeUInt32BE` throws outside them: -5 becomes 0, and 558 is
  // stored as 00 00 02 2E.
  data.writeUInt32BE(Math.min(Math.max(width, 0), 0xffffffff));
  return containerEntry('ovct', [textEntry('tvcn', name, textEnd), { tag: 'tvcw', data }]);
}
