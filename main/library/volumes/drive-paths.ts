import { sep } from 'node:path';
import type { DataSource } from '../../database/data-source';
import type { Volume } from '../../database/tables/library';
import { orderPairs } from '../tracks/pairs-of-paths';

type PlacedDrive = Pick<Volume, 'mountPath' | 'fileSystemId'>;

interface PathColumn {
  table: string;
  column: string;
}

/** Where the library keeps the paths of files and folders that go with their drive. */
const PATH_COLUMNS: PathColumn[] = [
  { table: 'folders', column: 'path' },
  { table: 'tracks', column: 'filePath' },
  { table: 'metadata_change_log', column: 'filePath' },
  { table: 'duplicate_groups', column: 'track1Path' },
  { table: 'duplicate_groups', column: 'track2Path' },
  { table: 'duplicate_hidden', column: 'track1Path' },
  { table: 'duplicate_hidden', column: 'track2Path' },
  { table: 'duplicate_actions', column: 'keptTrackPath' },
  { table: 'duplicate_actions', column: 'deletedTrackPath' },
  { table: 'dj_track_data', column: 'sourceFilePath' },
  { table: 'dj_crates', column: 'sourceFilePath' },
  { table: 'dj_sync_state', column: 'filePath' },
  { table: 'dj_hand_overs', column: 'crateFile' },
  { table: 'dj_hand_overs', column: 'deletedPath' },
  { table: 'dj_hand_overs', column: 'keptPath' },
  { table: 'dj_pool_routing_rules', column: 'destinationPath' },
];
/** Each deletion names its drives itself. Those of another one, which was mounted at the same path, stay. */
const DELETION_COLUMNS: (PathColumn & { drive: string })[] = [
  { table: 'deleted_files', column: 'originalPath', drive: 'fileSystemId' },
  { table: 'deleted_files', column: 'deletedPath', drive: 'deletedFileSystemId' },
];
/** No path begins with it. Two drives that exchange their places pass through it. */
const NOWHERE = '\u0001';

/**
 * A drive was mounted at another path: all that the library knows of it follows. What it knew of that path, as from a
 * drive that had its place there, gets the path that is free now. Belongs into a transaction.
 */
export function exchangeDrivePaths(db: DataSource, one: PlacedDrive, other: PlacedDrive): void {
  if (holdsAny(db, other.mountPath)) {
    move(db, one, NOWHERE);
    move(db, other, one.mountPath);
    move(db, { ...one, mountPath: NOWHERE }, other.mountPath);
  } else {
    // Half the work, for which everything stands still: a hundred thousand songs take a second.
    move(db, one, other.mountPath);
  }
  followUp(db);
}

/** One folder with its tracks. What was deleted from it stays with its drive. */
export function moveFolderPaths(db: DataSource, from: string, to: string): void {
  for (const place of PATH_COLUMNS) replaceStart(db, place, from, to);
  followUp(db);
}

function holdsAny(db: DataSource, mountPath: string): boolean {
  const places = [...PATH_COLUMNS, ...DELETION_COLUMNS];
  return [...spellingsOf(mountPath)].some((path) =>
    places.some(({ table, column }) => {
      const { condition, values } = rowsWithin(column, path);
      return db.query(`SELECT 1 FROM ${table} WHERE ${condition} LIMIT 1`, values).length > 0;
    }),
  );
}

function move(db: DataSource, { mountPath, fileSystemId }: PlacedDrive, to: string): void {
  for (const from of spellingsOf(mountPath)) {
    for (const place of PATH_COLUMNS) replaceStart(db, place, from, to);
    for (const { drive, ...place } of DELETION_COLUMNS)
      replaceStart(db, place, from, to, `AND (${drive} IS NULL OR ${drive} = ?)`, [fileSystemId]);
  }
}

function replaceStart(
  db: DataSource,
  { table, column }: PathColumn,
  from: string,
  to: string,
  condition = '',
  values: (string | null)[] = [],
): void {
  const within = rowsWithin(column, from);
  // Two spellings of one name are left to what comes first.
  db.run(
    `UPDATE OR IGNORE ${table} SET ${column} = ? || substr(${column}, length(?) + 1) WHERE ${within.condition} ${condition}`,
    [withoutEnd(to), withoutEnd(from), ...within.values, ...values],
  );
}

/** By the order of the texts, for which there is an index. */
function rowsWithin(column: string, folder: string): { condition: string; values: string[] } {
  const start = withoutEnd(folder);
  const behind = start + String.fromCharCode(sep.charCodeAt(0) + 1);
  return { condition: `(${column} = ? OR ${column} > ? AND ${column} < ?)`, values: [start, start + sep, behind] };
}

const withoutEnd = (path: string) => (path.endsWith(sep) ? path.slice(0, -1) : path);

function followUp(db: DataSource): void {
  db.run(`UPDATE pending_file_deletions SET (originalPath, deletedPath) =
    (SELECT originalPath, deletedPath FROM deleted_files d WHERE d.id = deletedFileId)
    WHERE deletedFileId IN (SELECT id FROM deleted_files)`);
  orderPairs(db);
}

/** File systems give names back in another Unicode form than they were written in. */
const spellingsOf = (path: string) => new Set([path, path.normalize('NFC'), path.normalize('NFD')]);
