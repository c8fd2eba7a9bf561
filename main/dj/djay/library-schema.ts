import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import { quoted } from './rows';

interface DjayProTable {
  /** Empty when there is no such table. */
  name: string;
  /** The number by which the system's object store knows what the table holds. 0 when it is not known. */
  entityNumber: number;
  columns: string[];
}

/** Which tables and columns of a library hold what. Its versions name them differently. */
export interface DjayProSchema {
  trackTable: DjayProTable;
  playlistTable: DjayProTable;
  playlistItemTable: DjayProTable;
  filePathColumn: string;
  presetDataColumn: string;
  /** All records stand in one table, under a key each. Otherwise each kind has a table of its own. */
  isYapDb?: true;
  mediaItemIndex?: string;
  mediaItemLocationIndex?: string;
  mediaItemUserDataIndex?: string;
}

const NO_TABLE: DjayProTable = { name: '', entityNumber: 0, columns: [] };
const KEY_VALUE_TABLES = ['database2', 'yap2'];
const TRACK_TABLES = [
  'ZTRACK',
  'ZMEDIALIBRARY',
  'ZMEDIAITEM',
  'ZSONG',
  'ZAUDIOTRACK',
  'ZLOCALSONG',
  'ZLOCALTRACK',
  'ZMEDIA',
];
const PLAYLIST_TABLES = ['ZPLAYLIST', 'ZFOLDER', 'ZCRATE'];
const PLAYLIST_ITEM_TABLES = ['ZPLAYLISTITEM', 'ZPLAYLISTTRACK', 'Z_2TRACKS'];
const PATH_COLUMNS = ['ZLOCATION', 'ZPATH', 'ZFILEPATH', 'ZURL', 'ZFILELOCATION', 'ZLOCALURL'];
const PRESET_COLUMNS = ['ZUSERDATA', 'ZPRESETDATA', 'ZCUEPOINTS', 'ZANALYSISDATA', 'ZPRESET', 'ZDATA', 'ZBLOB'];

export function discoverSchema(connection: Database): DjayProSchema {
  const names = connection
    .prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name")
    .pluck()
    .all();
  if (names.some((name) => KEY_VALUE_TABLES.includes(name))) return keyValueSchema(names);
  const tables = names.filter((name) => name.startsWith('Z'));
  if (tables.length === 0) {
    throw new Error(`Unknown djay Pro database format. Tables: ${names.slice(0, 10).join(', ')}...`);
  }
  return coreDataSchema(connection, tables);
}

/** The first of these columns that a table has, as the table spells it. */
export function findColumn({ columns }: DjayProTable, names: string[]): string | undefined {
  for (const name of names) {
    const column = columns.find((other) => other.toUpperCase() === name);
    if (column) return column;
  }
  return undefined;
}

function keyValueSchema(names: string[]): DjayProSchema {
  const table = { name: 'database2', entityNumber: 0, columns: ['collection', 'key', 'data', 'metadata'] };
  const indexNamed = (text: string) => names.find((name) => name.includes(text));
  const schema: DjayProSchema = {
    trackTable: table,
    playlistTable: table,
    playlistItemTable: NO_TABLE,
    filePathColumn: 'data',
    presetDataColumn: 'data',
    isYapDb: true,
    mediaItemIndex: indexNamed('mediaItemIndex'),
    mediaItemLocationIndex: indexNamed('mediaItemLocationIndex'),
    mediaItemUserDataIndex: indexNamed('mediaItemUserDataIndex'),
  };
  logger.debug('djay Pro YapDatabase schema:', schema);
  return schema;
}

function coreDataSchema(connection: Database, names: string[]): DjayProSchema {
  const describe = (name = ''): DjayProTable =>
    name ? { name, entityNumber: entityNumberOf(connection, name), columns: columnsOf(connection, name) } : NO_TABLE;
  const trackTable = describe(
    findTable(names, TRACK_TABLES) ??
      names.find((name) => findColumn({ ...NO_TABLE, columns: columnsOf(connection, name) }, PATH_COLUMNS)),
  );
  if (!trackTable.name) {
    for (const name of names) logger.debug(`Columns of ${name}: ${columnsOf(connection, name).join(', ')}`);
    throw new Error(`Could not find track table in djay Pro database. Available tables: ${names.join(', ')}`);
  }
  const filePathColumn = findColumn(trackTable, [...PATH_COLUMNS, 'ZFILEURL', 'ZURI']);
  if (!filePathColumn) {
    const columns = trackTable.columns.join(', ');
    logger.warn(`Could not find file path column in ${trackTable.name}. Columns: ${columns}`);
  }
  return {
    trackTable,
    playlistTable: describe(findTable(names, PLAYLIST_TABLES)),
    playlistItemTable: describe(findTable(names, PLAYLIST_ITEM_TABLES)),
    filePathColumn: filePathColumn ?? 'ZLOCATION',
    presetDataColumn: findColumn(trackTable, PRESET_COLUMNS) ?? 'ZUSERDATA',
  };
}

/** A table of one of these names, or else one whose name holds such a one without its first letter. */
function findTable(names: string[], candidates: string[]): string | undefined {
  const find = (isFound: (name: string, candidate: string) => boolean) => {
    for (const candidate of candidates) {
      const name = names.find((other) => isFound(other.toUpperCase(), candidate));
      if (name) return name;
    }
    return undefined;
  };
  return find((name, candidate) => name === candidate) ?? find((name, candidate) => name.includes(candidate.slice(1)));
}

export function columnsOf(connection: Database, table: string): string[] {
  return (connection.pragma(`table_info(${quoted(table)})`) as { name: string }[]).map(({ name }) => name);
}

function entityNumberOf(connection: Database, table: string): number {
  const find = 'SELECT Z_ENT FROM Z_PRIMARYKEY WHERE Z_NAME = ? COLLATE NOCASE';
  try {
    return Number(connection.prepare(find).pluck().get(table.replace(/^Z/, '')) ?? 0);
  } catch {
    // Not every version keeps these numbers.
    return 0;
  }
}
