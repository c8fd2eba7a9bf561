/*
 * Keeps the list of hidden duplicate pairs in the table `duplicate_hidden`. Each method is a
 * single statement on the database and nothing is held in memory, so a change shows in the next
 * read. The number of changed rows tells whether a pair was really added or found.
 */
import { desc } from 'drizzle-orm';
import type { DuplicateGroup, DuplicateHidden } from '../../common/duplicates';
import type { DataSource } from '../database/data-source';
import { duplicateHidden } from '../database/tables/duplicates';
import { logger } from '../logger';

type Pair = Pick<DuplicateGroup, 'track1Path' | 'track1Id' | 'track2Path' | 'track2Id'>;

/** The pairs that the user never wants to see again. Scans pass them over. */
export class HiddenPairs {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /** The newest first. */
  getAll(): DuplicateHidden[] {
    // The id settles the order of pairs that were hidden at the same moment.
    return this.#db.orm
      .select()
      .from(duplicateHidden)
      .orderBy(desc(duplicateHidden.createdAt), desc(duplicateHidden.id))
      .all();
  }

  /** A pair that is hidden already stays so. */
  add({ track1Path, track1Id, track2Path, track2Id }: Pair, userNote?: string): void {
    // A conflict is no error but leaves the stored row as it is, so a new note for a pair that is
    // already hidden is dropped.
    const { changes } = this.#db.orm
      .insert(duplicateHidden)
      .values({ track1Path, track1Id, track2Path, track2Id, reason: 'user_preference', userNote })
      .onConflictDoNothing()
      .run();
    logger.info(changes > 0 ? 'Added duplicate pair to hidden list' : 'Duplicate pair already in hidden list');
  }

  /**
   * Finds the pair by its paths alone, not by the track ids. They must come in the order in which
   * they were stored: a pair added as A and B is not found as B and A.
   */
  showAgain({ track1Path, track2Path }: Pair): void {
    const statement = 'DELETE FROM duplicate_hidden WHERE track1Path = ? AND track2Path = ?';
    const { changes } = this.#db.run(statement, [track1Path, track2Path]);
    if (changes > 0) logger.info('Removed duplicate pair from hidden list');
    else
      logger.warn(
        `Duplicate pair not found in hidden list, may have been already unhidden: ${track1Path}, ${track2Path}`,
      );
  }

  /**
   * An id without a row changes nothing and raises no error.
   */
  remove(id: number): void {
    this.#db.run('DELETE FROM duplicate_hidden WHERE id = ?', [id]);
    logger.info(`Removed hidden entry ${id}`);
  }

  /** Yields how many there were. */
  clear(): number {
    const { changes } = this.#db.run('DELETE FROM duplicate_hidden');
    if (changes > 0) logger.info(`Cleared ${changes} hidden list entries`);
    return changes;
  }
}
