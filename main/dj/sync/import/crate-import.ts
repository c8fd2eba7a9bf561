import { messageOf } from '../../../../common/failures';
import { isWithin } from '../../../files/paths';
import { logger } from '../../../logger';
import type { SyncLibrary } from './sync-library';

/** A crate of Serato, a playlist or a playlist folder, as one library of a program has it. */
export interface ProgramCrate {
  name: string;
  /** The names of the crates above it and its own, joined by "/". */
  path: string;
  parentPath: string | null;
  sourceFile: string;
  /** The crate's entries in their order, by library track where there is one. None when it cannot be read. */
  readTracks(): Promise<(number | undefined)[] | undefined>;
}

interface CrateSources {
  programId: number;
  /** The crates of all libraries of the program that are there, in one order: what has one path is one crate. */
  crates: ProgramCrate[];
  /**
   * Where the crate files lie, for a program that keeps them apart for each drive. A crate goes when none of them has
   * it any more, and it keeps the tracks of drives that are away.
   */
  folders?: string[];
}

export interface CrateResult {
  /** How many are new to the library. */
  created: number;
  /** The files of those that could be read and stored. */
  files: Set<string>;
  errors: string[];
}

interface CrateRow {
  id: number;
  name: string;
  path: string;
  parentId: number | null;
  sourceFilePath: string | null;
}

const CRATES_BETWEEN_REPORTS = 5;

/** Brings crates into the library. Only what differs is written. */
export class CrateImport {
  readonly #library: SyncLibrary;
  readonly #sources: CrateSources;
  readonly #rows: Map<string, CrateRow>;
  readonly #listed = new Map<string, ProgramCrate[]>();

  constructor(library: SyncLibrary, sources: CrateSources) {
    this.#library = library;
    this.#sources = sources;
    const sql = 'SELECT id, name, path, parentId, sourceFilePath FROM dj_crates WHERE djAppId = ?';
    const rows = library.db.query<CrateRow>(sql, [sources.programId]);
    this.#rows = new Map(rows.map((row) => [keyOf(row.path), row]));
    for (const crate of sources.crates) {
      const key = keyOf(crate.path);
      this.#listed.set(key, [...(this.#listed.get(key) ?? []), crate]);
    }
  }

  /** A crate that fails keeps no others from being imported. */
  async importCrates(crates: ProgramCrate[], onProgress?: (done: number, total: number) => void): Promise<CrateResult> {
    const result: CrateResult = { created: 0, files: new Set(), errors: [] };
    // A crate is linked to the one above it, which therefore comes first.
    const inOrder = crates.toSorted((one, other) => depthOf(one) - depthOf(other));
    for (const [index, crate] of inOrder.entries()) {
      try {
        const outcome = await this.#importCrate(keyOf(crate.path));
        if (outcome) result.files.add(crate.sourceFile);
        if (outcome === 'new') result.created += 1;
      } catch (error) {
        logger.warn(`Failed to import crate ${crate.path}:`, error);
        result.errors.push(`Failed to import crate ${crate.sourceFile}: ${messageOf(error)}`);
      }
      const done = index + 1;
      if (done % CRATES_BETWEEN_REPORTS === 0 || done === crates.length) onProgress?.(done, crates.length);
    }
    return result;
  }

  /** Removes the crates that their program has no longer. Yields how many there were. */
  async removeVanished(): Promise<number> {
    const vanished = [...this.#rows].filter(([key, row]) => this.#hasVanished(key, row));
    let removed = 0;
    for (const [key, { id, path }] of vanished) {
      if ((await this.#saveTracks(id, [])) > 0) continue;
      await this.#library.write([id], () => {
        // Deleting a crate takes along those that hang on it.
        this.#library.db.run('UPDATE dj_crates SET parentId = NULL WHERE parentId = ?', [id]);
        this.#library.db.run('DELETE FROM dj_crates WHERE id = ?', [id]);
      });
      this.#rows.delete(key);
      logger.debug(`Removed stale crate: ${path}`);
      removed += 1;
    }
    return removed;
  }

  #hasVanished(key: string, { sourceFilePath }: CrateRow): boolean {
    const folders = this.#sources.folders ?? [];
    return !this.#listed.has(key) && folders.some((folder) => sourceFilePath && isWithin(folder, sourceFilePath));
  }

  /** Nothing when it cannot be read. */
  async #importCrate(key: string): Promise<'new' | 'known' | undefined> {
    const same = this.#listed.get(key) ?? [];
    const lists = await Promise.all(same.map((crate) => crate.readTracks()));
    const crate = same.findLast((_crate, index) => lists[index]);
    if (!crate) return undefined;
    const outcome = this.#rows.has(key) ? 'known' : 'new';
    await this.#saveTracks(this.#saveRow(key, crate), lists);
    return outcome;
  }

  #saveRow(key: string, { name, path, parentPath, sourceFile }: ProgramCrate): number {
    const { db } = this.#library;
    const parent = parentPath === null ? undefined : this.#rows.get(keyOf(parentPath));
    const parentId = parent && !this.#hasVanished(keyOf(parent.path), parent) ? parent.id : null;
    const row = this.#rows.get(key);
    if (!row) {
      const insert = 'INSERT INTO dj_crates (djAppId, name, path, parentId, sourceFilePath) VALUES (?, ?, ?, ?, ?)';
      const { programId } = this.#sources;
      const { lastInsertRowid } = db.run(insert, [programId, name, path.normalize(), parentId, sourceFile]);
      const id = Number(lastInsertRowid);
      this.#rows.set(key, { id, name, path, parentId, sourceFilePath: sourceFile });
      return id;
    }
    if (row.name !== name || row.parentId !== parentId || row.sourceFilePath !== sourceFile) {
      const update = 'UPDATE dj_crates SET name = ?, parentId = ?, sourceFilePath = ?, updatedAt = ? WHERE id = ?';
      db.run(update, [name, parentId, sourceFile, new Date(), row.id]);
      Object.assign(row, { name, parentId, sourceFilePath: sourceFile });
    }
    return row.id;
  }

  /** The lists come one after the other, and a track counts where it stands first. Yields how many there are now. */
  async #saveTracks(crateId: number, lists: ((number | undefined)[] | undefined)[]): Promise<number> {
    const { db } = this.#library;
    const places = new Map<number, number>();
    for (const [place, trackId] of lists.flatMap((list) => list ?? []).entries()) {
      if (trackId !== undefined && !places.has(trackId)) places.set(trackId, place);
    }
    const stored = new Map(
      db
        .query<{ trackId: number; sortOrder: number }>(
          'SELECT trackId, sortOrder FROM dj_crate_tracks WHERE crateId = ?',
          [crateId],
        )
        .map(({ trackId, sortOrder }) => [trackId, sortOrder]),
    );
    const others = [...stored.keys()].filter((trackId) => !places.has(trackId));
    // What cannot be read may hold any of them, at any place.
    const isWhole = !lists.includes(undefined);
    const gone = isWhole ? this.#withoutAway(others) : [];
    const moved = [...places].filter(
      ([trackId, place]) => stored.get(trackId) !== place && (isWhole || !stored.has(trackId)),
    );
    await this.#library.write(gone, (trackId) =>
      db.run('DELETE FROM dj_crate_tracks WHERE crateId = ? AND trackId = ?', [crateId, trackId]),
    );
    // A track can have left the library since it was found.
    const add = 'INSERT INTO dj_crate_tracks (sortOrder, crateId, trackId) SELECT ?, ?, id FROM tracks WHERE id = ?';
    const move = 'UPDATE dj_crate_tracks SET sortOrder = ? WHERE crateId = ? AND trackId = ?';
    await this.#library.write(moved, ([trackId, place]) =>
      db.run(stored.has(trackId) ? move : add, [place, crateId, trackId]),
    );
    return places.size + others.length - gone.length;
  }

  #withoutAway(trackIds: number[]): number[] {
    if (!this.#sources.folders || trackIds.length === 0) return trackIds;
    const away = this.#library.db.query<{ id: number }>(
      `SELECT tracks.id FROM tracks JOIN folders ON folders.id = folderId JOIN volumes ON volumes.id = volumeId
      WHERE isOnline = 0 AND tracks.id IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(trackIds)],
    );
    const awayIds = new Set(away.map(({ id }) => id));
    return trackIds.filter((id) => !awayIds.has(id));
  }
}

/** File systems differ in how they compose the accents of a name. */
const keyOf = (path: string) => path.normalize();
const depthOf = ({ path }: ProgramCrate) => path.split('/').length;
