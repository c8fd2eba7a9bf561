import { inArray } from 'drizzle-orm';
import type { FingerprintRecord, FingerprintStats } from '../../../common/fingerprints';
import type { DataSource } from '../../database/data-source';
import { audioFingerprints } from '../../database/tables/duplicates';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';

export interface UnheardTrack {
  id: number;
  filePath: string;
}

/** What listening to a track has brought: a fingerprint, or why there is none. */
export type FingerprintAttempt = { trackId: number } & (
  | { fingerprint: string; duration: number }
  | { errorMessage: string }
);

/** Smaller files are jingles and samples. */
const SMALLEST_FILE_BYTES = 1024 * 1024;

/** Programs differ by less in how long they find a song. */
const OTHER_SONG_SEC = 3;

const SAVE = `INSERT INTO audio_fingerprints (trackId, fingerprint, duration, status, errorMessage, algorithmVersion)
  SELECT id, ?, ?, ?, ?, 1 FROM tracks WHERE id = ?
  ON CONFLICT (trackId) DO UPDATE SET fingerprint = excluded.fingerprint, duration = excluded.duration,
    status = excluded.status, errorMessage = excluded.errorMessage, algorithmVersion = 1, updatedAt = datetime('now')`;

/** How the library's tracks sound, one row a track. */
export class AudioFingerprintRepository {
  readonly #db: DataSource;
  readonly #worker: SqlQueryRunner;

  constructor(db: DataSource, worker: SqlQueryRunner) {
    this.#db = db;
    this.#worker = worker;
  }

  /**
   * The smallest files first, so that many are soon done. Those on a drive that is away wait until it is back. A file that
   * was changed since and is longer or shorter now holds another song.
   */
  getTracksWithoutFingerprints({ retryFailed = false } = {}): Promise<UnheardTrack[]> {
    return this.#worker.query<UnheardTrack>(
      `SELECT t.id, filePath FROM tracks t LEFT JOIN audio_fingerprints a ON a.trackId = t.id
      LEFT JOIN folders f ON f.id = folderId LEFT JOIN volumes v ON v.id = volumeId
      WHERE isMissing = 0 AND isDeleted = 0 AND v.isOnline IS NOT 0 AND (
          a.id IS NULL OR a.status = ?
          OR a.status = 'completed' AND fileModifiedAt > a.updatedAt AND abs(a.duration - (tags ->> '$.duration')) > ?
        )
        AND CAST(tags ->> '$.fileSize' AS INTEGER) >= ?
      ORDER BY CAST(tags ->> '$.fileSize' AS INTEGER)`,
      [retryFailed ? 'failed' : null, OTHER_SONG_SEC, SMALLEST_FILE_BYTES],
    );
  }

  /** Whatever was known of these tracks gives way. */
  save(attempts: FingerprintAttempt[]): void {
    this.#db.transaction(() => {
      for (const attempt of attempts) {
        const values =
          'fingerprint' in attempt
            ? [attempt.fingerprint, attempt.duration, 'completed', null]
            : ['', 0, 'failed', attempt.errorMessage];
        this.#db.run(SAVE, [...values, attempt.trackId]);
      }
    });
  }

  getByTrackIds(trackIds: number[]): FingerprintRecord[] {
    const rows = this.#db.orm
      .select()
      .from(audioFingerprints)
      .where(inArray(audioFingerprints.trackId, trackIds))
      .all();
    return rows.map(({ errorMessage, createdAt, updatedAt, ...row }) => ({
      ...row,
      ...(errorMessage && { errorMessage }),
      createdAt: createdAt.toISOString(),
      updatedAt: updatedAt.toISOString(),
    }));
  }

  getStats(): FingerprintStats {
    const counts = this.#db.query<{ status: 'completed' | 'pending' | 'failed'; count: number }>(
      'SELECT status, count(*) AS count FROM audio_fingerprints GROUP BY status',
    );
    const [live] = this.#db.query<{ count: number }>(
      'SELECT count(*) AS count FROM tracks WHERE isMissing = 0 AND isDeleted = 0',
    );
    const stats = { completed: 0, pending: 0, failed: 0 };
    for (const { status, count } of counts) stats[status] = count;
    const total = stats.completed + stats.pending + stats.failed;
    return { total, ...stats, coverage: live?.count ? Math.round((stats.completed / live.count) * 100) : 0 };
  }
}
