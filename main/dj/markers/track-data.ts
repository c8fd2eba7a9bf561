/*
 * Answers questions about tracks in the DJ programs from the library's tables. Those about one
 * track first find its row in `dj_track_data`, which belongs to one track and one program, and
 * then the cue points and loops that hang on it. Counts over the whole library go to the worker
 * instead. The beat grid is the exception: when no row has it, it is read from the file and kept
 * for the next time.
 */
import { dirname } from 'node:path';
import { asc, eq } from 'drizzle-orm';
import type {
  BeatgridInfo,
  CuePointView,
  DjAppCuePointCount,
  DjCuePointStats,
  DjProgramSlug,
  DjTrackDataInfo,
  LoopView,
} from '../../../common/dj';
import type { DataSource } from '../../database/data-source';
import { djApps, djCuePoints, djLoops, djTrackData } from '../../database/tables/dj-programs';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import type { TagReaders } from '../../library/tags/tag-readers';
import type { TrackRepository } from '../../library/tracks/track-repository';
import { logger } from '../../logger';
import { withTimeLimit } from '../../time-limit';
import { programId } from '../program-rows';
import { toCuePointView, toLoopView } from './marker-views';

const READ_LIMIT_MS = 15_000;

interface Collaborators {
  tracks: Pick<TrackRepository, 'getTrackFile'>;
  tagReaders: Pick<TagReaders, 'read'>;
  /** For questions that concern the whole library. */
  worker: SqlQueryRunner;
}

/** Answers what the library knows of tracks in the DJ programs. */
export class TrackData {
  readonly #library: Collaborators;
  readonly #db: DataSource;

  constructor(library: Collaborators, db: DataSource) {
    this.#library = library;
    this.#db = db;
  }

  /** What the first program that knows the track has of it. */
  getData(trackId: number): DjTrackDataInfo | null {
    // A track can have a row for each program. The lowest id decides, as in `#findRow`, so that
    // this answer and the lists without a program speak of the same row.
    const row = this.#db.orm
      .select({ data: djTrackData, slug: djApps.slug })
      .from(djTrackData)
      .innerJoin(djApps, eq(djApps.id, djTrackData.djAppId))
      .where(eq(djTrackData.trackId, trackId))
      .orderBy(asc(djTrackData.id))
      .get();
    if (!row) return null;
    const { data, slug } = row;
    return {
      trackId,
      djAppSlug: slug,
      ...(data.trackColor && { trackColor: data.trackColor }),
      bpmLock: data.bpmLock,
      cuePointCount: this.#cuePoints(data.id).length,
      loopCount: this.#loops(data.id).length,
      lastSyncedAt: (data.lastSyncedAt ?? new Date()).toISOString(),
    };
  }

  getCuePoints(trackId: number, program?: DjProgramSlug): CuePointView[] {
    // The name is only a label for the log. A track without a row gives an empty list, the same as
    // one whose row has no cue points.
    const dataId = this.#findRow('DJ_TRACK_GET_CUE_POINTS_BY_APP', trackId, program);
    return dataId === undefined ? [] : this.#cuePoints(dataId);
  }

  getLoops(trackId: number, program?: DjProgramSlug): LoopView[] {
    const dataId = this.#findRow('DJ_TRACK_GET_LOOPS_BY_APP', trackId, program);
    return dataId === undefined ? [] : this.#loops(dataId);
  }

  countCuePoints(): Promise<DjAppCuePointCount[]> {
    // The left joins keep programs that have no tracks or no cue points. Counting the cue point's
    // id, and not the rows, gives these 0 instead of 1.
    return this.#library.worker.query<DjAppCuePointCount>(
      `SELECT slug, dj_apps.name, count(dj_cue_points.id) AS cuePointCount FROM dj_apps
      LEFT JOIN dj_track_data ON djAppId = dj_apps.id LEFT JOIN dj_cue_points ON djTrackDataId = dj_track_data.id
      GROUP BY dj_apps.id ORDER BY cuePointCount DESC, dj_apps.id`,
    );
  }

  async getCuePointStats(): Promise<DjCuePointStats> {
    // An aggregate without GROUP BY gives one row even when there are no cue points, with zeros in
    // the first two columns.
    const [stats] = await this.#library.worker.query<Omit<DjCuePointStats, 'averageCuePointsPerTrack'>>(
      `SELECT count(*) AS totalCuePoints, count(DISTINCT trackId) AS tracksWithCuePoints,
        (SELECT count(*) FROM tracks WHERE isDeleted = 0) - count(DISTINCT trackId) AS tracksWithoutCuePoints
      FROM dj_cue_points JOIN dj_track_data ON dj_track_data.id = djTrackDataId`,
    );
    if (!stats) throw new Error('No statistics of cue points');
    // With no cue points this is 0 / 1, so the average is 0 and not NaN. Ten points on three
    // tracks give 3.333, rounded below to 3.33.
    const average = stats.totalCuePoints / Math.max(1, stats.tracksWithCuePoints);
    return { ...stats, averageCuePointsPerTrack: Math.round(average * 100) / 100 };
  }

  /** The beat grid that Serato has put into the file. It is read once. */
  async getBeatgrid(trackId: number, path?: string): Promise<BeatgridInfo | null> {
    // Takes the grid from whichever row of the track has both values. One with only a first beat
    // or only a tempo does not count.
    const [known] = this.#db.query<BeatgridInfo>(
      `SELECT beatgridFirstBeat AS firstBeat, beatgridBpm AS bpm FROM dj_track_data
      WHERE trackId = ? AND beatgridFirstBeat IS NOT NULL AND beatgridBpm IS NOT NULL`,
      [trackId],
    );
    if (known) return known;
    // A path from the caller saves the lookup, with its own directory standing in as the folder.
    // Without one, a track that has no file ends in null.
    const file = path ? { filePath: path, folderPath: dirname(path) } : this.#library.tracks.getTrackFile(trackId);
    if (!file) return null;
    const timeout = `Beatgrid metadata parse timed out after ${READ_LIMIT_MS}ms`;
    // A drive that does not answer could otherwise keep the request waiting without end.
    const reading = await withTimeLimit(this.#library.tagReaders.read(file), READ_LIMIT_MS, timeout);
    // A file that was not read, or has no grid, leaves nothing behind in the table, so the next
    // request reads it again.
    if (reading.state !== 'read' || !reading.beatGrid) return null;
    this.#keepBeatgrid(trackId, reading.beatGrid);
    return reading.beatGrid;
  }

  #keepBeatgrid(trackId: number, { firstBeat, bpm }: BeatgridInfo): void {
    try {
      // A track that Serato's row already covers gets only these two columns changed; its colour
      // and its other data stay. The conflict rule relies on there being one row for a track and
      // program.
      this.#db.run(
        `INSERT INTO dj_track_data (trackId, djAppId, beatgridFirstBeat, beatgridBpm) VALUES (?, ?, ?, ?)
        ON CONFLICT (trackId, djAppId) DO UPDATE SET
          beatgridFirstBeat = excluded.beatgridFirstBeat, beatgridBpm = excluded.beatgridBpm`,
        [trackId, programId(this.#db, 'serato'), firstBeat, bpm],
      );
    } catch (error) {
      // Keeping the grid only saves the next reading, so a failure here must not cost the caller
      // the grid that was just found.
      logger.warn('Failed to cache beatgrid in DB (non-fatal):', error);
    }
  }

  /** Without a program, of the first one that knows the track. */
  #findRow(asker: string, trackId: number, program?: DjProgramSlug): number | undefined {
    // With null for the program, `coalesce` compares the slug with itself, which lets each program
    // through; the lowest id then comes first.
    const [row] = this.#db.query<{ id: number }>(
      `SELECT dj_track_data.id FROM dj_track_data JOIN dj_apps ON dj_apps.id = djAppId
      WHERE trackId = ? AND slug = coalesce(?, slug) ORDER BY dj_track_data.id`,
      [trackId, program ?? null],
    );
    if (!row) logger.debug(`${asker}: No DJ data for track ${trackId} in ${program ?? 'any program'}`);
    return row?.id;
  }

  #cuePoints(dataId: number): CuePointView[] {
    // Sorted by slot, so that callers get the markers in the program's order and not in that of
    // their creation.
    const isOfRow = eq(djCuePoints.djTrackDataId, dataId);
    const rows = this.#db.orm.select().from(djCuePoints).where(isOfRow).orderBy(asc(djCuePoints.index)).all();
    return rows.map(toCuePointView);
  }

  #loops(dataId: number): LoopView[] {
    const isOfRow = eq(djLoops.djTrackDataId, dataId);
    return this.#db.orm.select().from(djLoops).where(isOfRow).orderBy(asc(djLoops.index)).all().map(toLoopView);
  }
}
