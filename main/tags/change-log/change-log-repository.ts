import { count, desc, eq } from 'drizzle-orm';
import type { ChangeSource, FileWriteStatus, TagChange, TagChangePage } from '../../../common/tags';
import { version as appVersion } from '../../../package.json';
import type { DataSource } from '../../database/data-source';
import { metadataChangeLog as log, type MetadataChangeLog } from '../../database/tables/tag-changes';

export type StoredChange = Pick<
  MetadataChangeLog,
  'id' | 'trackId' | 'filePath' | 'field' | 'oldValue' | 'newValue' | 'fileWriteStatus' | 'fileWrittenAt'
>;

interface NewTagChange extends Omit<StoredChange, 'id' | 'fileWriteStatus' | 'fileWrittenAt'> {
  batchId: string;
  source: ChangeSource;
  revertsChangeId?: number;
}

/** The history of all tag changes. What is asked for every single change is plain SQL: a batch can have 100,000. */
export class ChangeLogRepository {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /** Adds a change that is to go into its file, in place of older ones that have not got there. */
  append({ trackId, filePath, field, oldValue, newValue, batchId, source, revertsChangeId }: NewTagChange): void {
    const { lastInsertRowid } = this.#db.run(
      `INSERT INTO metadata_change_log
        (trackId, filePath, field, oldValue, newValue, batchId, source, revertsChangeId, appVersion)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      [trackId, filePath, field, oldValue, newValue, batchId, source, revertsChangeId ?? null, appVersion],
    );
    this.#supersedeExistingPending(trackId, field, lastInsertRowid);
  }

  /** Undefined when there is no such change, or when somebody has taken it back. */
  getOpenChange(id: number): StoredChange | undefined {
    return this.#db.query<StoredChange>('SELECT * FROM metadata_change_log WHERE id = ? AND isReverted = 0', [id])[0];
  }

  has(id: number): boolean {
    return this.#db.query('SELECT id FROM metadata_change_log WHERE id = ?', [id]).length > 0;
  }

  /** The changes of a batch that nobody has taken back, the latest of a track first. */
  getOpenChanges(batchId: string): Pick<StoredChange, 'id' | 'trackId'>[] {
    return this.#db.query(
      'SELECT id, trackId FROM metadata_change_log WHERE batchId = ? AND isReverted = 0 ORDER BY trackId, id DESC',
      [batchId],
    );
  }

  getRecent(page: number, limit: number): TagChangePage {
    const newest = this.#db.orm.select().from(log).orderBy(desc(log.createdAt), desc(log.id));
    const items = newest
      .limit(limit)
      .offset((page - 1) * limit)
      .all();
    const total = this.#db.orm.select({ count: count() }).from(log).get()?.count ?? 0;
    return { items, total, page, limit };
  }

  getByTrack(trackId: number): TagChange[] {
    const ofTrack = this.#db.orm.select().from(log).where(eq(log.trackId, trackId));
    return ofTrack.orderBy(desc(log.createdAt), desc(log.id)).all();
  }

  markReverted(id: number, fileWriteStatus?: FileWriteStatus): void {
    this.#db.run(
      `UPDATE metadata_change_log
      SET isReverted = 1, revertedAt = ?, fileWriteStatus = coalesce(?, fileWriteStatus) WHERE id = ?`,
      [new Date(), fileWriteStatus ?? null, id],
    );
  }

  markBatchReverted(batchId: string): void {
    this.#db.run('UPDATE metadata_change_log SET isReverted = 1, revertedAt = ? WHERE batchId = ?', [
      new Date(),
      batchId,
    ]);
  }

  /** Whether the same tag was changed since, and that counts. An undo that has led back to this change does not. */
  isOutdated({ id, trackId, field, newValue }: StoredChange): boolean {
    const newer = this.#db.query(
      `SELECT id FROM metadata_change_log WHERE trackId = ? AND field = ? AND id > ? AND isReverted = 0
        AND (revertsChangeId IS NULL OR newValue IS NOT ?) LIMIT 1`,
      [trackId, field, id, newValue],
    );
    return newer.length > 0;
  }

  /** Whether the file has the value that the tag had before this pending change. */
  isFileAsBefore({ id, trackId, field, fileWrittenAt }: StoredChange): boolean {
    if (fileWrittenAt) return false;
    const [previous] = this.#db.query<StoredChange>(
      'SELECT * FROM metadata_change_log WHERE trackId = ? AND field = ? AND id < ? ORDER BY id DESC LIMIT 1',
      [trackId, field, id],
    );
    return !previous || ['writing', 'written'].includes(previous.fileWriteStatus);
  }

  #supersedeExistingPending(trackId: number, field: string, keptId: number | bigint): void {
    this.#db.run(
      `UPDATE metadata_change_log SET fileWriteStatus = 'superseded'
      WHERE trackId = ? AND field = ? AND fileWriteStatus IN ('pending', 'failed') AND id <> ?`,
      [trackId, field, keptId],
    );
  }
}
