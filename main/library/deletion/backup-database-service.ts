import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import Database from 'better-sqlite3';
import { logger } from '../../logger';

/** A row of "deleted_files", as SQLite holds it. */
export interface MirroredRow {
  id: number;
  trackId: number;
  originalPath: string;
  deletedPath: string;
  deletionSource: string;
  deletedAt: string;
  createdAt: string;
}

const COLUMNS = ['id', 'trackId', 'originalPath', 'deletedPath', 'deletionSource', 'deletedAt', 'createdAt'];

/**
 * Keeps the record of deleted files a second time, beside the files: who loses the library still knows where each came
 * from. The mirror never stands in the way of a deletion. What goes wrong with it is logged.
 */
export class BackupDatabaseService {
  readonly #path: string;
  #connection: Database.Database | undefined;

  constructor(path: string) {
    this.#path = path;
  }

  initialize(rows: MirroredRow[]): void {
    logger.info(`Initializing backup database at: ${this.#path}`);
    try {
      mkdirSync(dirname(this.#path), { recursive: true });
      const connection = new Database(this.#path);
      connection.exec(`CREATE TABLE IF NOT EXISTS deleted_files (
        id integer PRIMARY KEY AUTOINCREMENT NOT NULL, trackId integer NOT NULL, originalPath text NOT NULL,
        deletedPath text NOT NULL, deletionSource varchar(20) NOT NULL, deletedAt datetime NOT NULL,
        createdAt datetime NOT NULL DEFAULT (datetime('now')))`);
      // The tracks themselves are not in this file.
      connection.pragma('foreign_keys = OFF');
      this.#connection = connection;
      logger.info('Backup database initialized successfully');
    } catch (error) {
      logger.error('Error initializing backup database:', error);
      return;
    }
    this.syncWrite(rows);
  }

  syncWrite(rows: MirroredRow[]): void {
    this.#attempt('write', (connection) => {
      const statement = `INSERT OR REPLACE INTO deleted_files (${COLUMNS}) VALUES (${COLUMNS.map((name) => `@${name}`)})`;
      const write = connection.prepare(statement);
      // A new library counts from 1 again. The rows of the old one make room, since nothing else tells of its files.
      const makeRoom = connection.prepare(`UPDATE deleted_files SET id = (SELECT max(id) + 1 FROM deleted_files)
        WHERE id = @id AND deletedAt <> @deletedAt`);
      connection.transaction(() => {
        for (const row of rows) {
          makeRoom.run(row);
          write.run(row);
        }
      })();
    });
  }

  syncDelete(id: number): void {
    this.#attempt('delete', (connection) => connection.prepare('DELETE FROM deleted_files WHERE id = ?').run(id));
  }

  close(): void {
    if (!this.#connection) return;
    this.#connection.close();
    this.#connection = undefined;
    logger.info('Backup database connection closed');
  }

  #attempt(change: string, work: (connection: Database.Database) => void): void {
    if (!this.#connection) {
      logger.warn(`Backup database not initialized, skipping ${change} sync`);
      return;
    }
    try {
      work(this.#connection);
    } catch (error) {
      logger.error(`Error syncing ${change} to backup database:`, error);
    }
  }
}
