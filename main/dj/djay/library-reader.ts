/*
 * Holds one open connection together with the schema discovered from it, and lets that schema
 * decide how tracks are read. Opening has to come first: the connection, the schema and the tracks
 * all pass through one check that throws while nothing is open. Closing forgets both, after which
 * the same reader can be opened again.
 */
import type { Database } from 'better-sqlite3';
import { isReadable } from '../../files/not-found';
import { openReadOnly } from '../read-only-database';
import { DjayProBlobDecoder } from './blob-decoder';
import { readTracksFromCoreData } from './core-data-tracks';
import type { DjayProTrack } from './djay-track';
import { findDatabases, isDjayProRunning } from './find-library';
import { readTracksFromYapDb } from './key-value-tracks';
import { type DjayProSchema, discoverSchema } from './library-schema';

/** Reads one library of djay Pro, which it never changes. Whoever opens it closes it. */
export class DjayProDatabaseReader {
  static readonly findDatabases = findDatabases;
  static readonly isDjayProRunning = isDjayProRunning;

  readonly #decoder = new DjayProBlobDecoder();
  #library: { connection: Database; schema: DjayProSchema; close(): void } | undefined;

  constructor(private readonly databasePath: string) {}

  exists(): Promise<boolean> {
    return isReadable(this.databasePath);
  }

  getDatabasePath(): string {
    return this.databasePath;
  }

  /** Fails when the file is no library that this application knows. */
  async open(): Promise<void> {
    // A second call keeps the connection that is already open.
    if (this.#library) return;
    const { connection, close } = await openReadOnly(this.databasePath);
    try {
      // Set only once the schema is known, so a file that is not recognised leaves the reader
      // unopened. The connection must then be closed right here, since `close()` would find
      // nothing to close.
      this.#library = { connection, schema: discoverSchema(connection), close };
    } catch (error) {
      close();
      throw error;
    }
  }

  close(): void {
    // Does nothing when no library is open, so calling it twice does no harm.
    this.#library?.close();
    this.#library = undefined;
  }

  get connection(): Database {
    return this.#opened().connection;
  }

  get schema(): DjayProSchema {
    return this.#opened().schema;
  }

  async readTracks(): Promise<DjayProTrack[]> {
    const { connection, schema } = this.#opened();
    if (schema.isYapDb) return readTracksFromYapDb(connection, this.#decoder);
    return readTracksFromCoreData(connection, schema, this.#decoder);
  }

  #opened() {
    if (!this.#library) throw new Error('Database not open. Call open() first.');
    return this.#library;
  }
}
