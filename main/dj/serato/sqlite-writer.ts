/*
 * Looks up and changes tracks, ratings and crates in one SQLite library file. Apart from the check
 * that the file can be read, the operations run through #use, which opens a connection, adds the
 * functions that triggers call, awaits the work and closes again. Errors become the answer that
 * each operation gives for a failure. Changes to ratings and tags, for one track or many, meet in
 * updateTracks, which finds the rows first and then writes them in one transaction.
 */
import { basename } from 'node:path';
import Database from 'better-sqlite3';
import { type Failure, failureOf, isRefusal } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { findAssets } from './sqlite-assets';
import {
  assetColumns,
  backfillContainerMetadata,
  containerExists,
  crateNames,
  createContainer,
  readColumnTemplate,
  type SeratoColumnTemplate,
  type SeratoContainerResult,
  type SeratoContainerTrack,
} from './sqlite-containers';
import { addSeratoFunctions } from './sqlite-functions';

type Value = string | number | null;

/** What shall change for one track. */
interface SeratoAssetUpdate {
  filePath: string;
  /** 1 to 5. 0 clears the rating. */
  stars?: number;
  /** By the library's names. What Serato has no column for is left out. */
  fields?: Readonly<Record<string, Value | undefined>>;
}

/**
 * The members of a failure are there only without success. An assetId without success means that
 * the row was found but could not be written.
 */
interface SeratoAssetResult extends Partial<Failure> {
  success: boolean;
  assetId?: number;
}

/**
 * With an error, the library could not be read; without one, a track that is not found is simply
 * not in it.
 */
interface SeratoRating {
  found: boolean;
  assetId?: number;
  /** Stars; left out when there are none. */
  rating?: number;
  error?: string;
}

/**
 * From the library's names to Serato's columns. A rating is not among them, so it changes through
 * the stars alone.
 */
const METADATA_COLUMNS = new Map([
  ['title', 'name'],
  ['artist', 'artist'],
  ['album', 'album'],
  ['genre', 'genre'],
  ['bpm', 'bpm'],
  ['key', 'key'],
  ['comment', 'comments'],
  ['label', 'label'],
  ['grouping', 'grouping'],
  ['composer', 'composer'],
  ['remixer', 'remixer'],
  ['year', 'year'],
]);

/** Everything here stands still while SQLite waits for a lock of Serato's. */
const LOCK_WAIT_MS = 200;

/**
 * Works on "master.sqlite", in which newer versions of Serato keep their library. Each operation opens the file for
 * itself. None fails: the answers tell.
 */
export class SeratoSqliteWriter {
  readonly #path: string;
  readonly #places: SystemPlaces;

  /**
   * The places tell findAssets where drives are mounted; a test can pass others.
   */
  constructor(path: string, places = systemPlaces()) {
    this.#path = path;
    this.#places = places;
  }

  exists(): Promise<boolean> {
    return isReadable(this.#path);
  }

  async hasTrack(filePath: string): Promise<boolean> {
    // A failure counts as not there, since findAssetByPath answers null for both.
    return (await this.findAssetByPath(filePath)) !== null;
  }

  findAssetByPath(filePath: string): Promise<number | null> {
    // The map is keyed by the path exactly as given, so the same text has to be used to read it.
    const find = async (connection: Database.Database) =>
      (await findAssets(connection, [filePath], this.#places)).get(filePath) ?? null;
    return this.#use(find, ({ error }) => {
      logger.warn(`Error finding asset in Serato v4 database: ${error}`);
      return null;
    });
  }

  readRating(filePath: string): Promise<SeratoRating> {
    const read = async (connection: Database.Database) => {
      const assetId = (await findAssets(connection, [filePath], this.#places)).get(filePath);
      if (assetId === undefined) return { found: false };
      const select = connection.prepare<[number], number | null>('SELECT rating FROM asset WHERE id = ?').pluck();
      const rating = select.get(assetId) ?? null;
      // Serato's fraction of 1 becomes stars: 0.8 gives 4. Rounding keeps them whole for values in
      // between, so 0.5 gives 3.
      return { found: true, assetId, ...(rating === null ? {} : { rating: Math.round(rating * 5) }) };
    };
    return this.#use(read, ({ error }) => ({ found: false, error }));
  }

  async updateRating(filePath: string, stars = 0): Promise<SeratoAssetResult> {
    const [result] = await this.updateTracks([{ filePath, stars }]);
    // There is one answer for each update, so the first is there even after a failure.
    return result as SeratoAssetResult;
  }

  async updateMetadata(filePath: string, fields: SeratoAssetUpdate['fields']): Promise<SeratoAssetResult> {
    const [result] = await this.updateTracks([{ filePath, fields }]);
    return result as SeratoAssetResult;
  }

  async updateRatingsBatch(items: readonly { filePath: string; stars?: number }[]) {
    const results = await this.updateTracks(items.map(({ filePath, stars = 0 }) => ({ filePath, stars })));
    const successCount = results.filter(({ success }) => success).length;
    const notFoundCount = results.filter((result) => isRefusal(result, 'not-in-serato')).length;
    // The three counts add up to the number of items. When the library cannot be opened, each item
    // is an error.
    return { successCount, notFoundCount, errorCount: results.length - successCount - notFoundCount };
  }

  /** Changes ratings and tags of any number of tracks in one transaction, and answers for each in its place. */
  updateTracks(updates: readonly SeratoAssetUpdate[]): Promise<SeratoAssetResult[]> {
    const update = async (connection: Database.Database) => {
      const paths = updates.map(({ filePath }) => filePath);
      const assets = await findAssets(connection, paths, this.#places);
      const columns = assetColumns(connection);
      const results: SeratoAssetResult[] = [];
      // A row that fails is caught in updateAsset and does not undo the others. Only an error
      // outside of that, such as a lock, fails the whole batch.
      const write = connection.transaction(() => {
        for (const change of updates)
          results.push(updateAsset(connection, columns, change, assets.get(change.filePath)));
      });
      // Asks for the write lock before any change. If Serato holds it for longer than the wait,
      // this throws and nothing has been written.
      write.immediate();
      const updated = results.filter(({ success }) => success).length;
      if (updated > 0) logger.info(`Updated ${updated} of ${updates.length} track(s) in the Serato v4 library`);
      return results;
    };
    return this.#use(update, (failure) => {
      logger.error(`Serato v4 batch update failed: ${failure.error}`);
      // The same failure for each update, so that answers still match the updates by position.
      return updates.map(() => ({ success: false, ...failure }));
    });
  }

  readColumnTemplate(): Promise<SeratoColumnTemplate | null> {
    return this.#use(readColumnTemplate, ({ error }) => {
      logger.warn(`Failed to read column template: ${error}`);
      return null;
    });
  }

  containerExists(name: string, parentId?: number): Promise<boolean> {
    // A failure answers false here, without a note in the log.
    return this.#use(
      (connection) => containerExists(connection, name, parentId),
      () => false,
    );
  }

  /** The names of the crates at the top of the tree. */
  getCrateNames(): Promise<string[]> {
    return this.#use(crateNames, ({ error }) => {
      logger.warn(`Failed to read crate names: ${error}`);
      return [];
    });
  }

  /** Makes a crate at the top of the tree, or fills the one of that name anew. */
  createContainer(
    name: string,
    filename: string,
    tracks: readonly SeratoContainerTrack[],
  ): Promise<SeratoContainerResult> {
    const create = (connection: Database.Database) =>
      createContainer(connection, { name, filename, tracks }, this.#places);
    return this.#use(create, ({ error }) => {
      logger.error(`Failed to create Serato v4 container: ${error}`);
      // True to the library, because the transaction of a failed crate is rolled back.
      const none = { tracksAdded: 0, tracksNotFound: 0, tracksNotFoundNames: [], tracksCreated: 0 };
      return { success: false, ...none, error };
    });
  }

  backfillContainerMetadata(): Promise<number> {
    // 0 stands for nothing to do as well as for a failure; the log tells them apart.
    return this.#use(backfillContainerMetadata, ({ error }) => {
      logger.error(`Failed to backfill dj_container_metadata: ${error}`);
      return 0;
    });
  }

  getStats(): Promise<{ assetCount: number; ratedCount: number } | null> {
    // Cleared ratings are null, and "rating > 0" does not count those.
    const count = (connection: Database.Database) =>
      connection
        .prepare<[], { assetCount: number; ratedCount: number }>(
          'SELECT count(*) AS assetCount, count(*) FILTER (WHERE rating > 0) AS ratedCount FROM asset',
        )
        .get() ?? null;
    return this.#use(count, ({ error }) => {
      logger.warn(`Failed to get Serato v4 database stats: ${error}`);
      return null;
    });
  }

  async #use<Answer>(
    work: (connection: Database.Database) => Answer | Promise<Answer>,
    onFailure: (failure: Failure) => Answer,
  ): Promise<Answer> {
    // Gives a missing library a reason of its own instead of SQLite's message.
    if (!(await this.exists())) return onFailure(failureOf(new Refusal('serato-gone')));
    let connection: Database.Database | undefined;
    try {
      // Without fileMustExist, a file that vanished since the check would be made anew as an empty
      // database.
      connection = new Database(this.#path, { fileMustExist: true, timeout: LOCK_WAIT_MS });
      // Has to precede the work: a statement that fires a trigger fails when the trigger calls a
      // function unknown to the connection.
      addSeratoFunctions(connection);
      // The await matters. Without it the connection would be closed while the work still waits
      // for the disk, and a rejection would pass by the catch.
      return await work(connection);
    } catch (error) {
      return onFailure(failureOf(error));
    } finally {
      connection?.close();
    }
  }
}

function updateAsset(
  connection: Database.Database,
  columns: ReadonlySet<string>,
  { filePath, stars, fields = {} }: SeratoAssetUpdate,
  assetId: number | undefined,
): SeratoAssetResult {
  if (assetId === undefined)
    return { success: false, ...failureOf(new Refusal('not-in-serato', { name: basename(filePath) })) };
  // By column, in the order in which they are set; both the assignments and the bound values
  // follow it.
  const values = new Map<string, Value>();
  for (const [field, value] of Object.entries(fields)) {
    const column = METADATA_COLUMNS.get(field);
    // Undefined leaves a column alone, while null is written and empties it. Columns that this
    // library lacks are skipped, for naming one would fail the whole update.
    if (!column || !columns.has(column) || value === undefined) continue;
    // A cleared tempo arrives as an empty text, which is no number.
    values.set(column, field === 'bpm' ? value || null : value);
  }
  // 0 passes this test on purpose and becomes null, which clears the rating.
  if (stars !== undefined) values.set('rating', ratingToSeratoFormat(stars));
  // Answered before the time is set, so a change without effect does not mark the track as
  // modified.
  if (values.size === 0) return { success: true, assetId };
  values.set('time_modified', Math.floor(Date.now() / 1000));
  // The names come from METADATA_COLUMNS and the two set here, not from the caller's fields. A new
  // title gives "name" = ?, "time_modified" = ?.
  const assignments = Array.from(values.keys(), (column) => `"${column}" = ?`).join(', ');
  try {
    connection.prepare(`UPDATE asset SET ${assignments} WHERE id = ?`).run(...values.values(), assetId);
    return { success: true, assetId };
  } catch (error) {
    logger.warn(`Batch update failed for ${basename(filePath)}:`, error);
    return { success: false, assetId, ...failureOf(error) };
  }
}

/** 0.2 for one star to 1 for five; nothing for none. */
function ratingToSeratoFormat(stars: number): number | null {
  // 3.4 gives 3 and so 0.6, 7 is held at 5 and gives 1, and 0.3 is raised to one star and gives
  // 0.2.
  return stars ? Math.min(Math.max(Math.round(stars), 1), 5) / 5 : null;
}
