import { and, asc, count, desc, eq, gt, lt } from 'drizzle-orm';
import type { ChangeSource, TagChangePage } from '../../../common/tags';
import { version as appVersion } from '../../../package.json';
import type { DataSource } from '../../database/data-source';
import { metadataChangeLog as log, type MetadataChangeLog } from '../../database/tables/tag-changes';

export interface NewTagChange
  extends Pick<MetadataChangeLog, 'trackId' | 'filePath' | 'field' | 'oldValue' | 'newValue'> {
  batchId: string;
  source: ChangeSource;
  revertsChangeId?: number;
}

/** The history of all tag changes. */
export class ChangeLogRepository {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /** Adds a change that is to go into its file, in place of older ones that have not got there. */
  append(change: NewTagChange): void {
    const { lastInsertRowid } = this.#db.orm
      .insert(log)
      .values({ ...change, appVersion })
      .run();
    this.#supersedeExistingPending(change, Number(lastInsertRowid));
  }

  getChange(id: number): MetadataChangeLog | undefined {
    return this.#db.orm.select().from(log).where(eq(log.id, id)).get();
  }

  /** Those that nobody has taken back, the latest of a track first. */
  getBatch(batchId: string): MetadataChangeLog[] {
    const isOpen = and(eq(log.batchId, batchId), eq(log.isReverted, false));
    return this.#db.orm.select().from(log).where(isOpen).orderBy(asc(log.trackId), desc(log.id)).all();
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

  getByTrack(trackId: number): MetadataChangeLog[] {
    const ofTrack = this.#db.orm.select().from(log).where(eq(log.trackId, trackId));
    return ofTrack.orderBy(desc(log.createdAt), desc(log.id)).all();
  }

  markReverted(id: number, changes: Pick<Partial<MetadataChangeLog>, 'fileWriteStatus'> = {}): void {
    this.#db.orm
      .update(log)
      .set({ ...changes, isReverted: true, revertedAt: new Date() })
      .where(eq(log.id, id))
      .run();
  }

  markBatchReverted(batchId: string): void {
    this.#db.orm.update(log).set({ isReverted: true, revertedAt: new Date() }).where(eq(log.batchId, batchId)).run();
  }

  /** Whether the same tag was changed since, and that counts. */
  isOutdated({ id, trackId, field }: MetadataChangeLog): boolean {
    const isNewer = and(eq(log.trackId, trackId), eq(log.field, field), gt(log.id, id), eq(log.isReverted, false));
    return this.#db.orm.select({ id: log.id }).from(log).where(isNewer).get() !== undefined;
  }

  /** Whether the file has the value that the tag had before this change. The change itself has not got there. */
  isFileAsBefore({ id, trackId, field }: MetadataChangeLog): boolean {
    const isOlder = and(eq(log.trackId, trackId), eq(log.field, field), lt(log.id, id));
    const previous = this.#db.orm.select().from(log).where(isOlder).orderBy(desc(log.id)).limit(1).get();
    return !previous || ['writing', 'written'].includes(previous.fileWriteStatus);
  }

  #supersedeExistingPending({ trackId, field }: NewTagChange, keptId: number): void {
    this.#db.run(
      `UPDATE metadata_change_log SET fileWriteStatus = 'superseded'
      WHERE trackId = ? AND field = ? AND fileWriteStatus IN ('pending', 'failed') AND id <> ?`,
      [trackId, field, keptId],
    );
  }
}
