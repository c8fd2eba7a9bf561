/*
 * Builds playlists by joining three kinds of rows in memory: the playlists, the tracks, and the
 * items that link the two. Items find their track by its number and are grouped under the number
 * of their playlist; parent numbers are followed upwards to make the paths. The queries run
 * through one method that turns a failure into no rows, so a library whose links cannot be read
 * still gives its playlists, with empty track lists. The connection has to stay open until the
 * reading has ended.
 */
import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import { trackUuid } from './djay-track';
import { isText } from './fields';
import type { DjayProDatabaseLocation } from './find-library';
import { columnsOf, type DjayProSchema, findColumn } from './library-schema';
import { columnList, quoted, type Row, walkRows } from './rows';

/** One playlist or folder. */
interface DjayProPlaylistData {
  zPk: number;
  uuid: string;
  name: string;
  /** The names of the folders above it and its own, with "/" between them. */
  path: string;
  parentPath: string | null;
  isFolder: boolean;
  isSmart: boolean;
  /** In the order of the playlist, as often as they are in it. */
  trackUuids: string[];
  sourceFile: string;
}

interface StoredPlaylist extends Pick<DjayProPlaylistData, 'zPk' | 'uuid' | 'name' | 'isFolder' | 'isSmart'> {
  /**
   * The parent column as stored. It is looked up among the `zPk` numbers, so a value that matches
   * none of them puts the playlist at the top level.
   */
  parent: unknown;
}

/** Reads the playlists of a library that the library reader has opened. What cannot be read is left out. */
export class DjayProPlaylistReader {
  constructor(
    private readonly connection: Database,
    private readonly schema: DjayProSchema,
    private readonly location: DjayProDatabaseLocation,
  ) {}

  async readAllPlaylists(): Promise<DjayProPlaylistData[]> {
    if (!this.schema.playlistTable.name) {
      logger.debug('No playlist table found in djay Pro database');
      return [];
    }
    const stored = await this.#readPlaylistsFromTable();
    const trackUuids = await this.#buildPlaylistTrackMap();
    // Has to hold all playlists before the first path is made, because rows come sorted by name
    // and a parent may stand after its children.
    const byKey = new Map(stored.map((playlist) => [playlist.zPk, playlist]));
    // The parent number serves only to build the path and is kept out of the result. A playlist
    // "Peak" in "House" in "Club" gets the path "Club/House/Peak" and the parent path
    // "Club/House"; at the top level these are "Peak" and null.
    const playlists = stored.map(({ parent: _parent, ...playlist }) => {
      const parents = parentNames(byKey, playlist.zPk);
      return {
        ...playlist,
        path: [...parents, playlist.name].join('/'),
        parentPath: parents.length > 0 ? parents.join('/') : null,
        trackUuids: trackUuids.get(playlist.zPk) ?? [],
        sourceFile: this.location.path,
      };
    });
    logger.info(`Read ${playlists.length} playlists from djay Pro`);
    return playlists.sort((one, other) => one.path.localeCompare(other.path));
  }

  async #readPlaylistsFromTable(): Promise<StoredPlaylist[]> {
    const { playlistTable: table } = this.schema;
    const name = findColumn(table, ['ZNAME', 'ZTITLE']);
    const columns = columnList([
      'Z_PK',
      name,
      findColumn(table, ['ZUUID', 'ZID', 'ZIDENTIFIER']),
      findColumn(table, ['ZISFOLDER', 'ZTYPE']),
      findColumn(table, ['ZISSMART', 'ZSMARTFILTER', 'ZISSMARTPLAYLIST']),
      findColumn(table, ['ZPARENT', 'ZPARENTFOLDER', 'ZFOLDER']),
    ]);
    // A playlist whose name is null is left out, and whatever lies in it then starts a path of its
    // own. An empty name passes this test and becomes "Untitled" below.
    const order = name ? `WHERE ${quoted(name)} IS NOT NULL ORDER BY ${quoted(name)}` : 'ORDER BY Z_PK';
    const rows = await this.#read('playlists', `SELECT ${columns} FROM ${quoted(table.name)} ${order}`);
    // Values are taken by position, so these names must keep the order of the column list above.
    // The smart column may hold a flag or a stored filter, which is why bytes count as yes too.
    return rows.map(([zPk, title, uuid, isFolder, isSmart, parent]) => ({
      zPk: Number(zPk),
      uuid: isText(uuid) ? uuid : `djay-pl-${zPk}`,
      name: String(title || 'Untitled'),
      isFolder: isFolder === 1,
      isSmart: isSmart === 1 || Buffer.isBuffer(isSmart),
      parent,
    }));
  }

  /** The tracks of each playlist. */
  async #buildPlaylistTrackMap(): Promise<Map<unknown, string[]>> {
    const { trackTable } = this.schema;
    const columns = columnList(['Z_PK', findColumn(trackTable, ['ZUUID', 'ZID'])]);
    const tracks = await this.#read('track uuids', `SELECT ${columns} FROM ${quoted(trackTable.name)}`);
    // Tracks without a stored name get one from their number, such as `djay-7`, by the same
    // function that names tracks elsewhere.
    const uuids = new Map(tracks.map(([zPk, uuid]) => [zPk, trackUuid(uuid, zPk)]));
    const items = new Map<unknown, { uuid: string; order: number }[]>();
    for (const [playlist, track, order] of await this.#readPlaylistItems()) {
      const uuid = uuids.get(track);
      // An item whose track is not in the track table is dropped.
      if (uuid === undefined) continue;
      const item = { uuid, order: Number(order ?? 0) };
      const listed = items.get(playlist);
      if (listed) listed.push(item);
      else items.set(playlist, [item]);
    }
    const inOrder = [...items].map(([playlist, listed]): [unknown, string[]] => {
      // The sort is stable, and a missing place counts as 0. Places 2, null and 1 come out as
      // null, 1, 2; when no item has a place, the order of the rows stays.
      const sorted = listed.sort((one, other) => one.order - other.order);
      return [playlist, sorted.map(({ uuid }) => uuid)];
    });
    return new Map(inOrder);
  }

  /** Which playlist holds which track, and at which place. */
  async #readPlaylistItems(): Promise<Row[]> {
    const { playlistItemTable: table } = this.schema;
    if (!table.name) return this.#findPlaylistItemsFromRelationship();
    return this.#readItems(table.name, [
      findColumn(table, ['ZPLAYLIST', 'ZPLAYLISTID', 'Z_1PLAYLISTS']),
      findColumn(table, ['ZTRACK', 'ZTRACKID', 'Z_2TRACKS']),
      findColumn(table, ['ZINDEX', 'ZORDER', 'ZSORTORDER', 'Z_FOK_ORDER']),
    ]);
  }

  /** Some versions link the two by a table that is named for its numbers. */
  async #findPlaylistItemsFromRelationship(): Promise<Row[]> {
    // In LIKE an underscore stands for any one character, so this also finds names such as
    // `ZLOCALTRACK`. Tables that do not link the two are weeded out by their columns below.
    const find =
      "SELECT name FROM sqlite_master WHERE type = 'table' AND (name LIKE 'Z_%TRACK%' OR name LIKE 'Z_%PLAYLIST%')";
    for (const [name] of await this.#read('tables', find)) {
      const columns = columnsOf(this.connection, String(name));
      const columnWith = (...parts: string[]) => columns.find((column) => parts.some((part) => column.includes(part)));
      const items = await this.#readItems(String(name), [
        columnWith('PLAYLIST', 'Z_1'),
        columnWith('TRACK', 'Z_2'),
        columnWith('ORDER', 'INDEX'),
      ]);
      // The first table that yields rows ends the search; one that is empty, unreadable or without
      // fitting columns is passed over.
      if (items.length === 0) continue;
      logger.debug(`Found ${items.length} playlist items in ${name}`);
      return items;
    }
    return [];
  }

  async #readItems(table: string, [playlist, track, order]: (string | undefined)[]): Promise<Row[]> {
    // The order column may be missing, the other two may not.
    if (!playlist || !track) {
      logger.debug('Could not find playlist-track relationship columns');
      return [];
    }
    // Sorting by the database would hold everything else up.
    const columns = columnList([playlist, track, order]);
    return this.#read('playlist items', `SELECT ${columns} FROM ${quoted(table)} ORDER BY rowid`);
  }

  /** No rows when the library has not what is asked for. */
  async #read(what: string, sql: string): Promise<Row[]> {
    const rows: Row[] = [];
    try {
      for await (const row of walkRows(this.connection, sql)) rows.push(row);
    } catch (error) {
      // Rows gathered before the failure are dropped as well, so a list that broke off halfway is
      // not taken for a whole one.
      logger.debug(`Failed to read ${what}:`, error);
      return [];
    }
    return rows;
  }
}

/** From the top down. Parents that form a circle end where it closes. */
function parentNames(playlists: Map<unknown, StoredPlaylist>, zPk: number): string[] {
  const names: string[] = [];
  // Starts with the playlist itself, so one that is its own parent gets no parents. If A lies in B
  // and B in A, the walk for A adds B and stops when it meets A again.
  const passed = new Set<unknown>([zPk]);
  let parent = playlists.get(playlists.get(zPk)?.parent);
  while (parent && !passed.has(parent.zPk)) {
    passed.add(parent.zPk);
    names.unshift(parent.name);
    parent = playlists.get(parent.parent);
  }
  return names;
}
