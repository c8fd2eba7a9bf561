import type { Failure } from '../../../common/failures';
import type { MetadataQueueStatus } from '../../../common/tags';
import type { DataSource, SqlValue } from '../../database/data-source';
import { LISTED } from '../../database/listed';
import type { MetadataChangeLog } from '../../database/tables/tag-changes';
import { inGroups } from '../../long-work';

export type QueuedChange = Pick<MetadataChangeLog, 'id' | 'field' | 'newValue' | 'writeAttempts'>;

/** What the queue shows of itself. */
export interface QueueFigures
  extends Pick<
    MetadataQueueStatus,
    'failedChanges' | 'failedFiles' | 'failedPaths' | 'newestFailedId' | 'lastError' | 'lastReason'
  > {
  /** The tracks whose files have to be written, with the number of their changes. */
  pending: Map<number, number>;
}

const MAX_WRITE_ATTEMPTS = 5;
/** How many files are told by their names. */
export const NAMED_FILES = 3;
const ROWS_AT_ONCE = 500;
/** Back in the queue, with a time of writing: the file may have the change already, which whoever cancels it must know. */
const IN_DOUBT = "fileWriteStatus = 'pending', fileWrittenAt = ?";
const WHY = 'writeError = ?, writeReason = ?';
const valuesOf = ({ error, reason }: Failure) => [error, reason ? JSON.stringify(reason) : null];
/** Whose files are at their places, as far as the library knows. The others wait. */
const WITHIN_REACH = `trackId NOT IN (
  SELECT id FROM tracks WHERE isDeleted = 1
  UNION ALL
  SELECT tracks.id FROM volumes JOIN folders ON volumeId = volumes.id JOIN tracks ON folderId = folders.id
  WHERE volumes.isOnline = 0
)`;

/** The rows of the change log on their way into the files. */
export class QueuedChanges {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /** Has everything begin anew that the last start left unfinished. Yields the files that it may have been writing. */
  resetInterrupted(): string[] {
    const interrupted = this.#db.query<{ filePath: string }>(
      `SELECT DISTINCT tracks.filePath FROM metadata_change_log JOIN tracks ON tracks.id = trackId
      WHERE fileWriteStatus = 'writing'`,
    );
    this.#db.run(`UPDATE metadata_change_log SET ${IN_DOUBT} WHERE fileWriteStatus = 'writing'`, [new Date()]);
    return interrupted.map(({ filePath }) => filePath);
  }

  /** Gives what has failed for good one more try, in one folder or everywhere. */
  retryFailed(folderId?: number): void {
    const ofFolder = folderId === undefined ? '' : 'AND trackId IN (SELECT id FROM tracks WHERE folderId = ?)';
    this.#db.run(
      `UPDATE metadata_change_log SET fileWriteStatus = 'pending', writeAttempts = ?
      WHERE fileWriteStatus = 'failed' ${ofFolder}`,
      [MAX_WRITE_ATTEMPTS - 1, ...(folderId === undefined ? [] : [folderId])],
    );
  }

  count(): QueueFigures {
    const pending = this.#db.query<{ trackId: number; changes: number }>(
      `SELECT trackId, count(*) AS changes FROM metadata_change_log
      WHERE fileWriteStatus = 'pending' AND ${WITHIN_REACH} GROUP BY trackId`,
    );
    const [failed] = this.#db.query<{
      changes: number;
      files: number;
      lastError: string | null;
      lastReason: string | null;
    }>(
      `SELECT count(*) FILTER (WHERE fileWriteStatus = 'failed') AS changes,
        count(DISTINCT trackId) FILTER (WHERE fileWriteStatus = 'failed') AS files,
        writeError AS lastError, writeReason AS lastReason, max(id)
      FROM metadata_change_log
      WHERE fileWriteStatus = 'failed' OR (fileWriteStatus = 'pending' AND writeError IS NOT NULL AND ${WITHIN_REACH})`,
    );
    const latest = this.#db.query<{ filePath: string; newestId: number }>(
      `SELECT tracks.filePath, max(metadata_change_log.id) AS newestId
      FROM metadata_change_log JOIN tracks ON tracks.id = trackId
      WHERE fileWriteStatus = 'failed' GROUP BY trackId ORDER BY newestId DESC LIMIT ?`,
      [NAMED_FILES],
    );
    return {
      pending: new Map(pending.map(({ trackId, changes }) => [trackId, changes])),
      failedChanges: failed?.changes ?? 0,
      failedFiles: failed?.files ?? 0,
      failedPaths: latest.map(({ filePath }) => filePath),
      newestFailedId: latest[0]?.newestId ?? 0,
      lastError: failed?.lastError ?? null,
      lastReason: JSON.parse(failed?.lastReason ?? 'null'),
    };
  }

  findWaitingTracks(folderId: number): { id: number; filePath: string }[] {
    return this.#db.query(
      `SELECT id, filePath FROM tracks WHERE folderId = ? AND isDeleted = 0
        AND id IN (SELECT trackId FROM metadata_change_log WHERE fileWriteStatus = 'pending')`,
      [folderId],
    );
  }

  /** The oldest first. */
  getPending(trackId: number): QueuedChange[] {
    return this.#db.query<QueuedChange>(
      `SELECT id, field, newValue, writeAttempts FROM metadata_change_log
      WHERE trackId = ? AND fileWriteStatus = 'pending' ORDER BY id`,
      [trackId],
    );
  }

  markWriting(ids: number[]): void {
    this.#change(ids, 'pending', "fileWriteStatus = 'writing'");
  }

  markWritten(ids: number[], fileWrittenAt: Date): void {
    this.#change(ids, 'writing', "fileWriteStatus = 'written', fileWrittenAt = ?", fileWrittenAt);
  }

  /** For changes that will never get into the file. */
  markSkipped(ids: number[], why: Failure): void {
    this.#change(ids, 'writing', `fileWriteStatus = 'skipped', ${WHY}`, ...valuesOf(why));
  }

  markFailed(ids: number[], why: Failure): void {
    this.#change(ids, 'writing', `fileWriteStatus = 'failed', ${WHY}`, ...valuesOf(why));
  }

  /** Gives changes another turn, which counts as the first. */
  putBack(ids: number[]): void {
    this.#change(ids, 'writing', IN_DOUBT, new Date());
  }

  /** Gives changes their turn again, but for those that had it often enough. */
  countFailure(ids: number[], why: Failure): void {
    const status = `iif(writeAttempts + 1 >= ${MAX_WRITE_ATTEMPTS}, 'failed', 'pending')`;
    const changes = `writeAttempts = writeAttempts + 1, ${WHY}, fileWriteStatus = ${status}`;
    this.#change(ids, 'writing', changes, ...valuesOf(why));
  }

  /** Only those that nobody has changed meanwhile. */
  #change(ids: number[], from: MetadataChangeLog['fileWriteStatus'], changes: string, ...values: SqlValue[]): void {
    for (const group of inGroups(ids, ROWS_AT_ONCE)) {
      const statement = `UPDATE metadata_change_log SET ${changes} WHERE id IN ${LISTED} AND fileWriteStatus = ?`;
      this.#db.run(statement, [...values, JSON.stringify(group), from]);
    }
  }
}
