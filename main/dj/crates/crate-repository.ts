import { basename, dirname } from 'node:path';
import type { DjCrateInfo, DjCrateMembership, DjProgramSlug } from '../../../common/dj';
import type { DjCrateTrackInfo } from '../../../common/dj-crates';
import type { DataSource } from '../../database/data-source';
import { LISTED } from '../../database/listed';
import { fromStoredTime } from '../../database/stored-time';
import { programId } from '../program-rows';

/** A crate with the program that it belongs to. */
export interface StoredCrate {
  id: number;
  name: string;
  path: string;
  /** Empty when it is not known. */
  sourceFilePath: string;
  djAppSlug: DjProgramSlug;
}

interface NewCrateRow {
  slug: DjProgramSlug;
  name: string;
  path: string;
  sourceFilePath: string;
  tracks: readonly { id: number }[];
}

const CRATES = 'dj_crates c JOIN dj_apps a ON a.id = c.djAppId';
const LAST_PLACE = '(SELECT coalesce(max(sortOrder), -1) + 1 FROM dj_crate_tracks WHERE crateId = ?)';

/** The crates and playlists of the DJ programs, as the library knows them. */
export class CrateRepository {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /** By path. */
  getAllCrates(): DjCrateInfo[] {
    const crates = this.#db.query<Omit<DjCrateInfo, 'parentId'> & { parentId: number | null }>(
      `SELECT c.id, c.name, path, parentId, slug AS djAppSlug,
        (SELECT count(*) FROM dj_crate_tracks WHERE crateId = c.id) AS trackCount
      FROM ${CRATES} ORDER BY path`,
    );
    return crates.map(({ parentId, ...crate }) => ({ ...crate, ...(parentId !== null && { parentId }) }));
  }

  /** The crates with these ids, as far as there are any. */
  getCrates(ids: readonly number[]): StoredCrate[] {
    return this.#db.query<StoredCrate>(
      `SELECT c.id, c.name, path, coalesce(sourceFilePath, '') AS sourceFilePath, slug AS djAppSlug
      FROM ${CRATES} WHERE c.id IN ${LISTED}`,
      [JSON.stringify(ids)],
    );
  }

  /** In the crate's order. */
  getTracks(crateId: number): DjCrateTrackInfo[] {
    const rows = this.#db.query<Record<keyof DjCrateTrackInfo, string> & Record<'id' | 'folderId', number>>(
      `SELECT t.id, filePath, isVideo, folderId, scannedAt, isMissing, tags
      FROM dj_crate_tracks JOIN tracks t ON t.id = trackId WHERE crateId = ? AND isDeleted = 0 ORDER BY sortOrder`,
      [crateId],
    );
    return rows.map(({ isVideo, isMissing, scannedAt, tags, ...track }) => ({
      ...track,
      isVideo: Boolean(isVideo),
      isMissing: Boolean(isMissing),
      scannedAt: scannedAt && fromStoredTime(scannedAt).toISOString(),
      tags: tags && JSON.parse(tags),
    }));
  }

  /** The crates that hold each of these tracks. One in no crate has an empty list. */
  getCratesForTracksBulk(trackIds: readonly number[], program?: DjProgramSlug): Map<number, DjCrateMembership[]> {
    const rows = this.#db.query<Omit<DjCrateMembership, 'volumePath'> & { trackId: number }>(
      `SELECT trackId, c.id AS crateId, c.name AS crateName, path AS cratePath, slug AS djAppSlug, a.name AS djAppName,
        coalesce(sourceFilePath, '') AS sourceFilePath, sortOrder
      FROM dj_crate_tracks ct JOIN dj_crates c ON c.id = ct.crateId JOIN dj_apps a ON a.id = c.djAppId
      WHERE trackId IN ${LISTED} AND slug = coalesce(?, slug) ORDER BY path, c.id`,
      [JSON.stringify(trackIds), program ?? null],
    );
    const memberships = new Map<number, DjCrateMembership[]>(trackIds.map((id) => [id, []]));
    for (const { trackId, ...crate } of rows)
      memberships.get(trackId)?.push({ ...crate, volumePath: extractVolumePath(crate.sourceFilePath) });
    return memberships;
  }

  getCratesForTrack(trackId: number, program?: DjProgramSlug): DjCrateMembership[] {
    return this.getCratesForTracksBulk([trackId], program).get(trackId) ?? [];
  }

  isTrackInAnyCrate(trackId: number): boolean {
    return this.#db.query('SELECT 1 FROM dj_crate_tracks WHERE trackId = ? LIMIT 1', [trackId]).length > 0;
  }

  getDetectedDjAppsWithCrates(): { slug: DjProgramSlug; name: string; crateCount: number }[] {
    return this.#db.query(`SELECT slug, a.name, count(*) AS crateCount FROM ${CRATES} GROUP BY a.id ORDER BY a.id`);
  }

  /** The folders whose Serato libraries have crates, that of the oldest crate first. */
  getSeratoVolumes(): string[] {
    const rows = this.#db.query<{ sourceFilePath: string }>(
      `SELECT sourceFilePath FROM ${CRATES} WHERE slug = 'serato' AND sourceFilePath <> '' ORDER BY c.id`,
    );
    return [...new Set(rows.map(({ sourceFilePath }) => extractVolumePath(sourceFilePath)))];
  }

  /** Whether there is a crate at this path, or one below it. */
  hasCrateWithin(slug: DjProgramSlug, path: string): boolean {
    const rows = this.#db.query(
      `SELECT 1 FROM ${CRATES} WHERE slug = ? AND (path = ? OR substr(path, 1, length(?) + 1) = ? || '/') LIMIT 1`,
      [slug, path, path, path],
    );
    return rows.length > 0;
  }

  hasCrate(slug: DjProgramSlug, path: string): boolean {
    return this.#db.query(`SELECT 1 FROM ${CRATES} WHERE slug = ? AND path = ?`, [slug, path]).length > 0;
  }

  addCrate({ slug, name, path, sourceFilePath, tracks }: NewCrateRow): void {
    const parentPath = path.slice(0, Math.max(path.lastIndexOf('/'), 0));
    this.#db.transaction(() => {
      const program = programId(this.#db, slug);
      const { lastInsertRowid: crateId } = this.#db.run(
        `INSERT INTO dj_crates (djAppId, name, path, sourceFilePath, parentId)
        VALUES (?, ?, ?, ?, (SELECT id FROM dj_crates WHERE djAppId = ? AND path = ?))`,
        [program, name, path, sourceFilePath, program, parentPath],
      );
      const insert = 'INSERT INTO dj_crate_tracks (crateId, trackId, sortOrder) VALUES (?, ?, ?)';
      for (const [place, { id }] of tracks.entries()) this.#db.run(insert, [crateId, id, place]);
    });
  }

  /** Takes a track out of a crate. The first track that comes in takes its place, the others stand at the end. */
  exchangeTracks(crateId: number, leavingId: number, arrivingIds: readonly number[]): void {
    this.#db.transaction(() => {
      const where = 'WHERE crateId = ? AND trackId = ?';
      const select = `SELECT sortOrder FROM dj_crate_tracks ${where}`;
      const [left] = this.#db.query<{ sortOrder: number }>(select, [crateId, leavingId]);
      for (const [index, id] of arrivingIds.entries()) {
        const place = index === 0 ? (left?.sortOrder ?? null) : null;
        const insert = `INSERT INTO dj_crate_tracks (crateId, trackId, sortOrder)
          VALUES (?, ?, coalesce(?, ${LAST_PLACE})) ON CONFLICT DO NOTHING`;
        this.#db.run(insert, [crateId, id, place, crateId]);
      }
      this.#db.run(`DELETE FROM dj_crate_tracks ${where}`, [crateId, leavingId]);
    });
  }

  /** The same for the crate that a file defines, as far as the library still knows the leaving track in it. */
  exchangeTrackAt(crateFile: string, leavingPath: string, arrivingId: number): void {
    const places = this.#db.query<{ crateId: number; trackId: number }>(
      `SELECT crateId, trackId FROM dj_crate_tracks JOIN dj_crates ON dj_crates.id = crateId
      JOIN tracks ON tracks.id = trackId WHERE sourceFilePath = ? AND filePath = ?`,
      [crateFile, leavingPath],
    );
    for (const { crateId, trackId } of places) this.exchangeTracks(crateId, trackId, [arrivingId]);
  }
}

/** The folder or drive whose DJ library a crate's file belongs to. Empty for a crate without a file. */
export function extractVolumePath(file: string): string {
  for (let folder = dirname(file); folder !== dirname(folder); folder = dirname(folder))
    if (['_Serato_', 'VirtualDJ', '.VirtualDJ'].includes(basename(folder))) return dirname(folder);
  return file && dirname(dirname(file));
}
