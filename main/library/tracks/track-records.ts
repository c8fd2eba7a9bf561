import type { SerializedTrack, TrackListOptions } from '../../../common/library';
import type { JsonList } from '../../../platform/desktop-shell';
import type { DataSource } from '../../database/data-source';
import type { DatabaseWorkerService } from '../../database/worker/database-worker-service';
import { AWAITS_TAG_SEARCH } from './awaiting-tag-search';

/** Stored times become ISO texts by their letters alone; SQLite's own date functions take five times as long. */
const isoTime = (column: string, fraction: string) =>
  `'"' || substr(${column}, 1, 10) || 'T' || substr(${column}, 12, 8) || ${fraction} || 'Z"'`;
const time = (column: string) => isoTime(column, `iif(length(${column}) >= 23, substr(${column}, 20, 4), '.000')`);
const wholeSeconds = (column: string) => isoTime(column, `'.000'`);
const yesOrNo = (condition: string) => `iif(${condition}, 'true', 'false')`;

/** The window's record of a track, each value as JSON text. */
const RECORD: Record<keyof SerializedTrack, string> = {
  id: 't.id',
  filePath: 'json_quote(t.filePath)',
  isVideo: yesOrNo('t.isVideo'),
  folderId: 't.folderId',
  scannedAt: time('t.scannedAt'),
  isMissing: yesOrNo('t.isMissing'),
  isVolumeOffline: yesOrNo('v.isOnline = 0'),
  cueCount: 'coalesce(cues.count, 0)',
  loopCount: 'coalesce(loops.count, 0)',
  crateCount: 'coalesce(crates.count, 0)',
  lastPlayedAtGig: wholeSeconds('gigs.latest'),
  createdAt: time('t.createdAt'),
  metadataUpdatedAt: wholeSeconds('changes.latest'),
  tags: 't.tags',
};
const ENTRIES = Object.entries(RECORD).map(([name, value]) => `'"${name}":' || coalesce(${value}, 'null')`);
const JSON_RECORD = `'{' || ${ENTRIES.join(` || ',' || `)} || '}'`;

/** What other tables know of the tracks, each worked out for all chosen ones at once. */
const COUNTS = {
  cues: `SELECT trackId, count(*) AS count FROM dj_track_data d JOIN dj_cue_points ON djTrackDataId = d.id
    WHERE djAppId = (SELECT id FROM program)`,
  loops: `SELECT trackId, count(*) AS count FROM dj_track_data d JOIN dj_loops ON djTrackDataId = d.id
    WHERE djAppId = (SELECT id FROM program)`,
  crates: 'SELECT trackId, count(*) AS count FROM dj_crate_tracks WHERE true',
  // The plus keeps SQLite from going through all gigs for the plays of one track.
  gigs: "SELECT trackId, max(playedAt) AS latest FROM dj_play_history WHERE +sessionKind = 'gig'",
  changes: 'SELECT trackId, max(createdAt) AS latest FROM metadata_change_log WHERE isReverted = 0',
};

/** One JSON text a track, for the tracks that the given query names. The DJ program comes first among the parameters. */
function selectRecords(ids: string): string {
  const joins = Object.entries(COUNTS).map(
    ([name, query]) => `LEFT JOIN (${query} AND trackId IN (SELECT id FROM chosen) GROUP BY trackId) ${name}
    ON ${name}.trackId = t.id`,
  );
  return `WITH program AS (SELECT id FROM dj_apps WHERE slug = ?), chosen AS MATERIALIZED (${ids})
    SELECT ${JSON_RECORD} AS record FROM tracks t
    LEFT JOIN folders f ON f.id = t.folderId LEFT JOIN volumes v ON v.id = f.volumeId
    ${joins.join(' ')}
    WHERE t.id IN (SELECT id FROM chosen) ORDER BY t.filePath`;
}

/** So many tracks travel together. */
const PART = 5000;
const LAST_PATH = '\u{10ffff}';

/** The tracks as the window gets them. Lists are put together on a thread and pass through this process unread. */
export class TrackRecords {
  readonly #db: DataSource;
  readonly #worker: Pick<DatabaseWorkerService, 'query' | 'queryJson'>;

  constructor(db: DataSource, worker: Pick<DatabaseWorkerService, 'query' | 'queryJson'>) {
    this.#db = db;
    this.#worker = worker;
  }

  async getAllTracks(options: TrackListOptions = {}): Promise<JsonList> {
    const { limit, offset, djAppSlug: program = null, withoutSearchState } = options;
    const chosen = withoutSearchState ? `+isDeleted = 0 AND ${AWAITS_TAG_SEARCH}` : '+isDeleted = 0';
    if (limit || offset) {
      const ids = `SELECT id FROM tracks WHERE ${chosen} ORDER BY filePath LIMIT ? OFFSET ?`;
      return this.#worker.queryJson(selectRecords(ids), [program, limit || -1, offset || 0]);
    }
    const ids = `SELECT id FROM tracks WHERE ${chosen} AND filePath > ? AND filePath <= ?`;
    const borders = await this.#borders();
    const parts = borders.map((last, part) => [program, borders[part - 1] ?? '', last]);
    return this.#worker.queryJson(selectRecords(ids), ...parts);
  }

  getTracksByFolder(folderId: number): Promise<JsonList> {
    const ids = 'SELECT id FROM tracks WHERE folderId = ? AND +isDeleted = 0';
    return this.#worker.queryJson(selectRecords(ids), [null, folderId]);
  }

  /** Tracks that have exactly this genre among theirs, whatever the case of its letters. */
  getTracksByGenre(genre: string): Promise<JsonList> {
    const ids = `SELECT id FROM tracks WHERE +isDeleted = 0 AND json_extract(tags, '$.genre') LIKE ? ESCAPE '\\'`;
    const written = JSON.stringify(genre).replace(/[\\%_]/g, '\\$&');
    return this.#worker.queryJson(selectRecords(ids), [null, `%${written}%`]);
  }

  /** In the order of the ids. */
  getTracksByIds(ids: number[]): SerializedTrack[] {
    const listed = 'SELECT value AS id FROM json_each(?)';
    const rows = this.#db.query<{ record: string }>(selectRecords(listed), [null, JSON.stringify(ids)]);
    const records = rows.map(({ record }) => JSON.parse(record) as SerializedTrack);
    const byId = new Map(records.map((record) => [record.id, record]));
    return ids.flatMap((id) => byId.get(id) ?? []);
  }

  /** The last path of each part. */
  async #borders(): Promise<string[]> {
    const rows = await this.#worker.query<{ filePath: string }>(
      `SELECT filePath FROM (SELECT filePath, row_number() OVER (ORDER BY filePath) AS place FROM tracks)
       WHERE place % ? = 0`,
      [PART],
    );
    return [...rows.map(({ filePath }) => filePath), LAST_PATH];
  }
}
