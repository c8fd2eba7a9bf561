import { rmSync } from 'node:fs';
import { constants, copyFile, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { exists } from '../files/not-found';

/** Nobody may wait long for another program's lock: everything else waits as well. */
const LOCK_WAIT_MS = 200;

/**
 * Opens the library file of another program without a trace beside it. While the program runs, its latest changes stand
 * in a log beside the file, and both are read where they are. Otherwise SQLite would leave an empty log there, so a copy
 * is read.
 */
export async function openReadOnly(path: string): Promise<{ connection: Database.Database; close(): void }> {
  const log = `${path}-wal`;
  const folder = (await exists(log)) ? undefined : await mkdtemp(join(tmpdir(), 'harbenlow-library-'));
  const close = () => {
    connection?.close();
    if (folder) rmSync(folder, { recursive: true, force: true });
  };
  let connection: Database.Database | undefined;
  try {
    const copy = folder && join(folder, 'library.db');
    if (copy) await copyFile(path, copy, constants.COPYFILE_FICLONE);
    // The program may have been started meanwhile.
    const isCopyWhole = copy && !(await exists(log));
    connection = new Database(isCopyWhole ? copy : path, {
      readonly: true,
      fileMustExist: true,
      timeout: LOCK_WAIT_MS,
    });
    return { connection, close };
  } catch (error) {
    close();
    throw error;
  }
}
