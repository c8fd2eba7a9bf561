import type { DjProgramSlug } from '../../../common/dj';
import type { SerializedTrack, TrackListOptions } from '../../../common/library';
import { JsonBytes } from '../../../platform/desktop-shell';
import type { DataSource, SqlValue } from '../../database/data-source';
import type { DatabaseWorkerService } from '../../database/worker/database-worker-service';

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

interface Choice {
  /** A query of track ids. Left out: all tracks. */
  ids?: string;
  params?: SqlValue[];
  program?: DjProgramSlug | null;
  /** Only the paths after the first and up to the second. */
  stretch?: Stretch;
}

type Stretch = readonly [after: string, upTo: string];
const ALL_PATHS: Stretch = ['', '\u{10ffff}'];

/** One JSON text a track. */
function selectRecords({
  ids,
  params = [],
  program = null,
  stretch = ALL_PATHS,
}: Choice): [sql: string, params: SqlValue[]] {
  const chosen = ids ? `, chosen AS MATERIALIZED (${ids})` : '';
  const joins = Object.entries(COUNTS).map(([name, query]) => {
    const ofChosen = ids ? 'AND trackId IN (SELECT id FROM chosen)' : '';
    return `LEFT JOIN (${query} ${ofChosen} GROUP BY trackId) ${name} ON ${name}.trackId = t.id`;
  });
  const sql = `WITH program AS (SELECT id FROM dj_apps WHERE slug = ?) ${chosen}
    SELECT ${JSON_RECORD} AS record FROM tracks t
    LEFT JOIN folders f ON f.id = t.folderId LEFT JOIN volumes v ON v.id = f.volumeId
    ${joins.join(' ')}
    WHERE ${ids ? 't.id IN (SELECT id FROM chosen)' : '+t.isDeleted = 0 AND t.filePath > ? AND t.filePath <= ?'}
    ORDER BY t.filePath`;
  return [sql, [program, ...params, ...(ids ? [] : stretch)]];
}

/** The tracks as the window gets them. Lists are put together on a thread and pass through this process unread. */
export class TrackRecords {
  constructor(
    private readonly db: DataSource,
    private readonly worker: Pick<DatabaseWorkerService, 'queryJson'>,
  ) {}

  async getAllTracks({ limit, offset, djAppSlug: program }: TrackListOptions = {}): Promise<JsonBytes> {
    if (limit || offset) {
      const [sql, params] = selectRecords({ program });
      return this.worker.queryJson(`${sql} LIMIT ? OFFSET ?`, [...params, limit || -1, offset || 0]);
    }
    const parts = this.stretches().map((stretch) => this.worker.queryJson(...selectRecords({ program, stretch })));
    return joinLists(await Promise.all(parts));
  }

  getTracksByFolder(folderId: number): Promise<JsonBytes> {
    const ids = 'SELECT id FROM tracks WHERE folderId = ? AND +isDeleted = 0';
    return this.worker.queryJson(...selectRecords({ ids, params: [folderId] }));
  }

  /** Tracks that have exactly this genre among theirs, whatever the case of its letters. */
  getTracksByGenre(genre: string): Promise<JsonBytes> {
    const ids = `SELECT id FROM tracks WHERE +isDeleted = 0 AND json_extract(tags, '$.genre') LIKE ? ESCAPE '\\'`;
    const written = JSON.stringify(genre).replace(/[\\%_]/g, '\\$&');
    return this.worker.queryJson(...selectRecords({ ids, params: [`%${written}%`] }));
  }

  /** In the order of the ids. */
  getTracksByIds(ids: number[]): SerializedTrack[] {
    const listed = 'SELECT value AS id FROM json_each(?)';
    const rows = this.db.query<{ record: string }>(...selectRecords({ ids: listed, params: [JSON.stringify(ids)] }));
    const records = rows.map(({ record }) => JSON.parse(record) as SerializedTrack);
    const byId = new Map(records.map((record) => [record.id, record]));
    return ids.flatMap((id) => byId.get(id) ?? []);
  }

  /** A big library in parts of like size, for as many threads. */
  private stretches(): Stretch[] {
    const { total } = this.db.query<{ total: number }>('SELECT count(*) AS total FROM tracks')[0] ?? { total: 0 };
    if (total < WORTH_PARTING) return [ALL_PATHS];
    const borders = Array.from({ length: PARTS - 1 }, (_, part) => {
      const place = Math.floor((total * (part + 1)) / PARTS);
      return this.db.query<{ filePath: string }>('SELECT filePath FROM tracks ORDER BY filePath LIMIT 1 OFFSET ?', [
        place,
      ]);
    });
    const ends = [...borders.flat().map(({ filePath }) => filePath), ALL_PATHS[1]];
    return ends.map((end, part) => [ends[part - 1] ?? ALL_PATHS[0], end]);
  }
}

const WORTH_PARTING = 20_000;
const PARTS = 3;

function joinLists(lists: JsonBytes[]): JsonBytes {
  const [only] = lists;
  if (only && lists.length === 1) return only;
  const contents = lists.map(({ bytes }) => bytes.subarray(1, -1)).filter(({ length }) => length > 0);
  const pieces = contents.flatMap((content, index) => [Buffer.from(index === 0 ? '[' : ','), content]);
  return new JsonBytes(Buffer.concat([...(pieces.length > 0 ? pieces : [Buffer.from('[')]), Buffer.from(']')]));
}
