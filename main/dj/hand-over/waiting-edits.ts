import type { TrackTags } from '../../../common/library';
import type { DataSource } from '../../database/data-source';
import { fromStoredTime } from '../../database/stored-time';
import type { Replacement } from '../crates/crate-service';
import type { WrittenProgram } from '../propagation/dj-database-propagator';

interface WaitingEdit {
  id: number;
  program: WrittenProgram;
  failures: number;
}

/** Changed tags of a track, which has got these tags by now. */
export interface WaitingTags extends WaitingEdit {
  fields: string[];
  filePath: string;
  tags: TrackTags;
}

export interface WaitingCrate extends WaitingEdit, Replacement {}

export const WRITTEN_PROGRAMS: WrittenProgram[] = ['serato', 'virtualdj'];

/** What the DJ programs have still to learn, over restarts. */
export class WaitingEdits {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /** With what already waits for the same track. A new row, since the old one can be on its way just now. */
  addTags(trackId: number, fields: readonly string[]): void {
    this.#db.transaction(() => {
      for (const program of WRITTEN_PROGRAMS) {
        const [known] = this.#db.query<{ fields: string }>(
          'DELETE FROM dj_hand_overs WHERE trackId = ? AND program = ? AND fields IS NOT NULL RETURNING fields',
          [trackId, program],
        );
        const all = new Set([...(JSON.parse(known?.fields ?? '[]') as string[]), ...fields]);
        this.#db.run('INSERT INTO dj_hand_overs (program, trackId, fields, dueAt) VALUES (?, ?, ?, ?)', [
          ...[program, trackId, JSON.stringify([...all]), new Date()],
        ]);
      }
    });
  }

  /** The crates that the library still knows to hold a deleted track, or one of them. Yields how many are new here. */
  addCrates(deletedId: number, keptId: number, crateId: number | null): number {
    // Of three copies, the second can have been kept in place of the first, and some crates do not name it yet.
    this.#db.run(
      `UPDATE dj_hand_overs SET trackId = kept.id, keptPath = kept.filePath FROM tracks AS kept
      WHERE crateFile IS NOT NULL AND trackId = ? AND kept.id = ?
        AND crateFile = coalesce((SELECT sourceFilePath FROM dj_crates WHERE id = ?), crateFile)`,
      [deletedId, keptId, crateId],
    );
    const { changes } = this.#db.run(
      `INSERT INTO dj_hand_overs (program, trackId, crateFile, deletedPath, keptPath, dueAt)
      SELECT slug, kept.id, sourceFilePath, deleted.filePath, kept.filePath, ?
      FROM dj_crate_tracks JOIN dj_crates ON dj_crates.id = crateId JOIN dj_apps ON dj_apps.id = djAppId
      JOIN tracks AS deleted ON deleted.id = trackId JOIN tracks AS kept ON kept.id = ?
      WHERE trackId = ? AND crateId = coalesce(?, crateId)
        AND sourceFilePath <> '' AND slug IN (SELECT value FROM json_each(?))
        AND (sourceFilePath, deleted.filePath) NOT IN (
          SELECT crateFile, deletedPath FROM dj_hand_overs WHERE crateFile IS NOT NULL
        )`,
      [new Date(), keptId, deletedId, crateId, JSON.stringify(WRITTEN_PROGRAMS)],
    );
    return changes;
  }

  /** Tags of deleted tracks wait until these are restored. */
  findDueTags(): WaitingTags[] {
    const rows = this.#db.query<Omit<WaitingTags, 'fields' | 'tags'> & { fields: string; tags: string | null }>(
      `SELECT waiting.id, program, failures, fields, filePath, tags
      FROM dj_hand_overs AS waiting JOIN tracks ON tracks.id = trackId
      WHERE fields IS NOT NULL AND dueAt <= ? AND isDeleted = 0 ORDER BY waiting.id`,
      [new Date()],
    );
    return rows.map(({ fields, tags, ...row }) => {
      return { ...row, fields: JSON.parse(fields), tags: JSON.parse(tags ?? '{}') };
    });
  }

  findDueCrates(): WaitingCrate[] {
    // The song was restored, or the other one deleted.
    this.#db.run(
      `DELETE FROM dj_hand_overs WHERE crateFile IS NOT NULL AND (
        EXISTS (SELECT 1 FROM tracks WHERE filePath = deletedPath AND isDeleted = 0 AND isMissing = 0)
        OR EXISTS (SELECT 1 FROM tracks WHERE id = trackId AND isDeleted = 1)
      )`,
    );
    return this.#db.query<WaitingCrate>(
      `SELECT waiting.id, program, failures, trackId, crateFile, deletedPath, coalesce(tracks.filePath, keptPath) AS keptPath
      FROM dj_hand_overs AS waiting LEFT JOIN tracks ON tracks.id = trackId
      WHERE crateFile IS NOT NULL AND dueAt <= ? ORDER BY waiting.id`,
      [new Date()],
    );
  }

  remove(ids: readonly number[]): void {
    this.#db.run('DELETE FROM dj_hand_overs WHERE id IN (SELECT value FROM json_each(?))', [JSON.stringify(ids)]);
  }

  postpone({ id }: WaitingEdit, failures: number, delayMs: number): void {
    const dueAt = new Date(Date.now() + delayMs);
    this.#db.run('UPDATE dj_hand_overs SET failures = ?, dueAt = ? WHERE id = ?', [failures, dueAt, id]);
  }

  /** For edits that have not failed. */
  postponeAll(ids: readonly number[], delayMs: number): void {
    const dueAt = new Date(Date.now() + delayMs);
    this.#db.run('UPDATE dj_hand_overs SET dueAt = ? WHERE id IN (SELECT value FROM json_each(?))', [
      ...[dueAt, JSON.stringify(ids)],
    ]);
  }

  /** After a start, and when a drive has returned. */
  makeAllDue(): void {
    this.#db.run('DELETE FROM dj_hand_overs WHERE fields IS NOT NULL AND trackId NOT IN (SELECT id FROM tracks)');
    this.#db.run('UPDATE dj_hand_overs SET dueAt = ?', [new Date()]);
  }

  findNextTime(): Date | undefined {
    const [next] = this.#db.query<{ dueAt: string | null }>(
      `SELECT min(dueAt) AS dueAt FROM dj_hand_overs LEFT JOIN tracks ON tracks.id = trackId
      WHERE fields IS NULL OR isDeleted = 0`,
    );
    return next?.dueAt ? fromStoredTime(next.dueAt) : undefined;
  }
}
