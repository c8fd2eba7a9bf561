import { stat } from 'node:fs/promises';
import { runWithConcurrency } from '../../../../common/concurrency';
import type { DataSource } from '../../../database/data-source';
import { fromStoredTime } from '../../../database/stored-time';
import type { DjSyncState } from '../../../database/tables/dj-programs';
import type { SyncLibrary } from './sync-library';

const FILES_AT_ONCE = 8;

type FileType = DjSyncState['fileType'];

/** Which files of a program were imported, as they were at that time, so that unchanged ones can be left alone. */
export class ImportedFiles {
  readonly #db: DataSource;
  readonly #programId: number;
  readonly #type: FileType;
  readonly #times: Map<string, Date>;

  constructor(db: DataSource, programId: number, type: FileType) {
    this.#db = db;
    this.#programId = programId;
    this.#type = type;
    const rows = db.query<{ filePath: string; lastModifiedAt: string }>(
      'SELECT filePath, lastModifiedAt FROM dj_sync_state WHERE djAppId = ? AND fileType = ?',
      [programId, type],
    );
    this.#times = new Map(rows.map(({ filePath, lastModifiedAt }) => [filePath, fromStoredTime(lastModifiedAt)]));
  }

  /** An older file is news as well: it was restored, or another drive stands at the place of the one before. */
  isChanged(path: string, modifiedAt: Date): boolean {
    return this.#times.get(path)?.getTime() !== modifiedAt.getTime();
  }

  /** The files that are new or have another time than at their import, with that time; none that are gone by now. */
  async findChanged(paths: readonly string[]): Promise<Map<string, Date>> {
    const times = await runWithConcurrency(paths, getFileMtime, FILES_AT_ONCE);
    const changed = new Map<string, Date>();
    for (const [index, path] of paths.entries()) {
      const modifiedAt = times[index];
      if (modifiedAt && this.isChanged(path, modifiedAt)) changed.set(path, modifiedAt);
    }
    return changed;
  }

  /** With the time that the file had before it was read: whatever was written since is still news. */
  note(path: string, modifiedAt: Date): void {
    if (this.#times.get(path)?.getTime() === modifiedAt.getTime()) return;
    this.#times.set(path, modifiedAt);
    this.#db.run(
      `INSERT INTO dj_sync_state (djAppId, filePath, fileType, lastModifiedAt, lastSyncedAt) VALUES (?, ?, ?, ?, ?)
      ON CONFLICT (djAppId, filePath) DO UPDATE SET
        lastModifiedAt = excluded.lastModifiedAt, lastSyncedAt = excluded.lastSyncedAt`,
      [this.#programId, path, this.#type, modifiedAt, new Date()],
    );
  }
}

/** Remembers which of the changed files were imported. */
export function noteImported(
  library: SyncLibrary,
  files: ImportedFiles,
  changed: ReadonlyMap<string, Date>,
  imported: ReadonlySet<string>,
): Promise<void> {
  const times = [...changed].filter(([path]) => imported.has(path));
  return library.write(times, ([path, modifiedAt]) => files.note(path, modifiedAt));
}

/** Null when the file cannot be asked for. */
export async function getFileMtime(path: string): Promise<Date | null> {
  return stat(path).then(
    ({ mtime }) => mtime,
    () => null,
  );
}
