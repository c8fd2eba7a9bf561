/*
 * Fills and names Serato's crates, which are spread over several tables of its SQLite library,
 * through a connection that the caller opens and closes. A crate is looked for by its name, then
 * emptied or added, and its tracks join it by way of their rows in the asset table, which are
 * inserted for tracks that have none. Apart from a refused track, errors are thrown to the caller.
 * The helpers at the end place table and column names in the SQL text as they stand, so these must
 * come from code; the values of a row are bound.
 */
import { basename, dirname, extname } from 'node:path';
import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import type { SystemPlaces } from '../system-places';
import { normalizeSeratoPath } from './serato-paths';
import { findAssets } from './sqlite-assets';

/** The columns that Serato shows in a crate. The texts hold one entry for each, with `SEPARATOR` between them. */
export interface SeratoColumnTemplate {
  columnNames: string;
  columnWidths: string;
  primarySortColumn: string | null;
  primarySortDirection: string | number | null;
}

/**
 * Only the path serves to find a track. The other members are used when its row has to be made,
 * and change nothing in a row that is there already.
 */
export interface SeratoContainerTrack {
  filePath: string;
  artist?: string;
  title?: string;
  bpm?: number;
  key?: string;
  /** Seconds. */
  duration?: number;
}

/**
 * Each track of the list counts once, as added or as not found, and those created are among the
 * added.
 */
export interface SeratoContainerResult {
  success: boolean;
  containerId?: number;
  tracksAdded: number;
  tracksNotFound: number;
  tracksNotFoundNames: string[];
  /** Tracks that Serato did not know yet. */
  tracksCreated: number;
  /**
   * Not set by createContainer here, which throws instead; the writer puts the text in.
   */
  error?: string;
}

/** Serato's own numbers for the top of the crate tree, for a crate, and for the local library. */
const TOP = 5;
const CRATE = 1;
const LOCATION = 1;
const SPACE = 5;
const SHOWS_ALL_COLUMNS = 1;
const MIGRATED_BY = 20_000;

/**
 * Character 30, the record separator of ASCII.
 */
const SEPARATOR = '\u001e';
/**
 * Left out of the row for usage 0 but kept in the one for usage 1.
 */
const HIDDEN_COLUMNS = ['is_missing', 'type', 'color', 'list_order'];
const VIDEOS = ['mp4', 'mov', 'avi', 'mkv'];

/**
 * Values by column. The order of the keys is that of the placeholders and of the bound values, so
 * the two line up.
 */
type Row = Record<string, string | number | null>;

export function readColumnTemplate(connection: Database): SeratoColumnTemplate | null {
  const template = connection
    .prepare<[string], SeratoColumnTemplate>(
      `SELECT column_names AS columnNames, column_widths AS columnWidths, primary_sort_column AS primarySortColumn,
        primary_sort_direction AS primarySortDirection
      FROM asset_list_columns WHERE "key" = ?`,
    )
    .get('Serato Library - All Crates');
  return template ?? null;
}

/** The columns that a crate is made with, and the text of their widths. */
export function visibleColumns({ columnNames, columnWidths }: SeratoColumnTemplate): { name: string; width: string }[] {
  // Names and widths belong together by position, so they are paired before hidden columns go;
  // filtering the names first would shift the widths. The names "name" and "type" with the widths
  // 200 and 1 give just "name" with 200.
  const widths = columnWidths.split(SEPARATOR);
  return columnNames
    .split(SEPARATOR)
    .map((name, index) => ({ name, width: widths[index] ?? '0' }))
    .filter(({ name }) => !HIDDEN_COLUMNS.includes(name));
}

/**
 * Looks directly below the parent only: a crate "Deep" inside "House" is not found from the top.
 */
export function containerExists(connection: Database, name: string, parentId = TOP): boolean {
  return findRow(connection, 'container', { parent_id: parentId, name, type: CRATE }) !== undefined;
}

export function crateNames(connection: Database): string[] {
  const select = 'SELECT name FROM container WHERE parent_id = ? AND type = ?';
  return connection.prepare<[number, number], string>(select).pluck().all(TOP, CRATE);
}

/** Makes a crate at the top of the tree, or fills the one of that name anew. */
export async function createContainer(
  connection: Database,
  { name, filename, tracks }: { name: string; filename: string; tracks: readonly SeratoContainerTrack[] },
  places: SystemPlaces,
): Promise<SeratoContainerResult> {
  const template = readColumnTemplate(connection);
  // Needed even when the crate exists, and checked before anything is written.
  if (!template) throw new Error('Could not read column template from asset_list_columns');
  const paths = tracks.map(({ filePath }) => filePath);
  // Has to come before the transaction, whose function must run without waiting: better-sqlite3
  // does not accept one that returns a promise.
  const assets = await findAssets(connection, paths, places);
  const result: SeratoContainerResult = {
    success: true,
    tracksAdded: 0,
    tracksNotFound: 0,
    tracksNotFoundNames: [],
    tracksCreated: 0,
  };
  // An error in here rolls back everything, the removal of the old members too, so a crate is
  // never left half filled.
  const fill = connection.transaction(() => {
    const { containerId, locationContainerId } =
      emptyContainer(connection, name) ?? addContainer(connection, name, template);
    result.containerId = containerId;
    // Looked up by the crate alone: a crate that has such a row keeps the file name in it,
    // whatever name is given now.
    addUnlessThere(connection, 'dj_container_metadata', { container_id: containerId }, { export_state: 0, filename });
    for (const [index, track] of tracks.entries()) {
      const assetId = assets.get(track.filePath) ?? addAsset(connection, track, result);
      if (assetId === undefined) continue;
      const member = { asset_id: assetId, space_id: SPACE };
      // One such row serves a track in all its crates. Emptying a crate leaves it in place, so
      // filling it again finds it here.
      const spaceAssetId = findRow(connection, 'space_asset', member) ?? insert(connection, 'space_asset', member);
      // The order counts refused tracks as well: when the second of three is refused, the others
      // get 1 and 3.
      insert(connection, 'container_asset', {
        asset_id: assetId,
        location_container_id: locationContainerId,
        space_asset_id: spaceAssetId,
        list_order: index + 1,
      });
      result.tracksAdded += 1;
    }
    addUnlessThere(connection, 'updated_container_tree', { container_id: containerId });
  });
  // Takes the write lock at the start, so no other connection can write between reading the
  // highest number of a column and using the next.
  fill.immediate();
  return result;
}

interface CratePlace {
  containerId: number;
  locationContainerId: number;
}

/** The crate of this name without its tracks, if there is one. */
function emptyContainer(connection: Database, name: string): CratePlace | undefined {
  const place = connection
    .prepare<[number, string, number, number], CratePlace>(
      `SELECT container.id AS containerId, location_container.id AS locationContainerId
      FROM container JOIN location_container ON container_id = container.id
      WHERE parent_id = ? AND name = ? AND type = ? AND location_id = ?`,
    )
    .get(TOP, name, CRATE, LOCATION);
  if (!place) return undefined;
  // Only the membership goes. The tracks stay in the library and in other crates.
  connection.prepare('DELETE FROM container_asset WHERE location_container_id = ?').run(place.locationContainerId);
  logger.info(`Reusing existing Serato v4 container "${name}" (id=${place.containerId})`);
  return place;
}

function addContainer(connection: Database, name: string, template: SeratoColumnTemplate): CratePlace {
  // Comes first because the other rows need its id. With a highest list_order of 3 below the top,
  // the new crate gets 4.
  const containerId = insert(connection, 'container', {
    parent_id: TOP,
    name,
    type: CRATE,
    list_order: nextNumber(connection, 'container', 'list_order', `WHERE parent_id = ${TOP}`),
    space_id: SPACE,
  });
  const locationContainerId = insert(connection, 'location_container', {
    container_id: containerId,
    location_id: LOCATION,
    external_container_id: nextNumber(connection, 'location_container', 'external_container_id'),
  });
  const columns = visibleColumns(template);
  // A crate gets two of these rows that differ in usage: 0 with the visible columns, 1 with the
  // template's texts unchanged. Both sort as the template does.
  const columnRow = (usage: number, names: string, widths: string, migratedBy: number | null) =>
    insert(connection, 'container_asset_list_columns', {
      container_id: containerId,
      usage,
      column_names: names,
      column_widths: widths,
      primary_sort_column: template.primarySortColumn,
      primary_sort_direction: template.primarySortDirection,
      migrated_by: migratedBy,
    });
  const joined = (member: 'name' | 'width') => columns.map((column) => column[member]).join(SEPARATOR);
  columnRow(0, joined('name'), joined('width'), null);
  columnRow(SHOWS_ALL_COLUMNS, template.columnNames, template.columnWidths, MIGRATED_BY);
  addUnlessThere(connection, 'container_keep_alive_list', { container_id: containerId, location_id: LOCATION });
  return { containerId, locationContainerId };
}

/** Lists a track that Serato does not know. One that it refuses is noted and left out. */
function addAsset(
  connection: Database,
  track: SeratoContainerTrack,
  result: SeratoContainerResult,
): number | undefined {
  const fileName = basename(track.filePath);
  try {
    // The count follows the insert, so a refused row is not counted as created. SQLite undoes just
    // the failed statement, and the transaction goes on with the next track.
    const assetId = insert(connection, 'asset', assetRow(connection, track));
    result.tracksCreated += 1;
    return assetId;
  } catch (error) {
    logger.warn(`Failed to insert new asset for ${fileName}:`, error);
    result.tracksNotFound += 1;
    result.tracksNotFoundNames.push(fileName);
    return undefined;
  }
}

function assetRow(connection: Database, { filePath, artist, title, bpm, key, duration }: SeratoContainerTrack): Row {
  // Without the dot and in lower case, as VIDEOS has them: ".MP4" becomes "mp4".
  const format = extname(filePath).slice(1).toLowerCase();
  // These columns are taken for granted, unlike the optional ones. Since external_id is the
  // highest one plus 1, each row must be inserted before the next is built.
  const row: Row = {
    external_id: nextNumber(connection, 'asset', 'external_id'),
    file_name: basename(filePath),
    portable_id: normalizeSeratoPath(filePath),
  };
  const columns = assetColumns(connection);
  const optional: Row = {
    file_directory: normalizeSeratoPath(dirname(filePath)),
    type: VIDEOS.includes(format) ? 'video' : 'audio',
    format,
    name: title ?? '',
    artist: artist ?? '',
    bpm: bpm ?? null,
    key: key ?? '',
    length_ms: duration ? Math.round(duration * 1000) : null,
    time_modified: Math.floor(Date.now() / 1000),
    location_id: LOCATION,
    space_id: SPACE,
  };
  // A column that the table lacks would make the whole insert fail.
  for (const [column, value] of Object.entries(optional)) if (columns.has(column)) row[column] = value;
  return row;
}

/** Versions of Serato differ in what they keep of a track. */
export function assetColumns(connection: Database): Set<string> {
  return new Set(connection.prepare<[], string>("SELECT name FROM pragma_table_info('asset')").pluck().all());
}

/** Gives every crate without one the name of its file. Answers their number. */
export function backfillContainerMetadata(connection: Database): number {
  const crates = connection
    .prepare<[number], Crate>(
      `SELECT id, name, parent_id AS parentId FROM container
      WHERE type = ? AND id NOT IN (SELECT container_id FROM dj_container_metadata)`,
    )
    .all(CRATE);
  const parentOf = connection.prepare<[number], Crate>(
    'SELECT id, name, parent_id AS parentId FROM container WHERE id = ?',
  );
  const fill = connection.transaction(() => {
    for (const crate of crates) {
      // Collected from the crate upwards, each parent put in front: "Deep" below "House" gives
      // "House%%Deep.crate".
      const names = [crate.name];
      // Holds the crate itself from the start. When 12 lies in 13 and 13 in 12, the walk from 12
      // takes in 13 and stops on coming back to 12.
      const seen = new Set([crate.id]);
      // What has no parent itself is the root of the tree and no crate. A damaged tree can run in a circle.
      let parent = parentOf.get(crate.parentId ?? 0);
      while (parent?.parentId && !seen.has(parent.id)) {
        names.unshift(parent.name);
        seen.add(parent.id);
        parent = parentOf.get(parent.parentId);
      }
      const filename = `${names.join('%%')}.crate`;
      insert(connection, 'dj_container_metadata', { container_id: crate.id, export_state: 0, filename });
    }
  });
  fill.immediate();
  return crates.length;
}

interface Crate {
  id: number;
  name: string;
  parentId: number | null;
}

/**
 * Answers the rowid, which SQLite makes the same as an id declared INTEGER PRIMARY KEY.
 */
function insert(connection: Database, table: string, row: Row): number {
  const columns = Object.keys(row).map((column) => `"${column}"`);
  const sql = `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`;
  return Number(connection.prepare(sql).run(Object.values(row)).lastInsertRowid);
}

/**
 * A null in the row matches nothing, since "=" is not true for null in SQL.
 */
function findRow(connection: Database, table: string, row: Row): number | undefined {
  const condition = Object.keys(row).map((column) => `"${column}" = ?`);
  const sql = `SELECT rowid FROM ${table} WHERE ${condition.join(' AND ')}`;
  return connection.prepare<unknown[], number>(sql).pluck().get(Object.values(row));
}

/**
 * The further values are written with a new row only; a row that is there stays as it is.
 */
function addUnlessThere(connection: Database, table: string, key: Row, more: Row = {}): void {
  if (findRow(connection, table, key) === undefined) insert(connection, table, { ...key, ...more });
}

/**
 * An empty table has no maximum, which counts as 0, so numbering starts at 1.
 */
function nextNumber(connection: Database, table: string, column: string, condition = ''): number {
  const sql = `SELECT ifnull(max(${column}), 0) + 1 FROM ${table} ${condition}`;
  return connection.prepare<[], number>(sql).pluck().get() as number;
}
