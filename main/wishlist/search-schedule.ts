import { and, asc, eq, gt, lte, or } from 'drizzle-orm';
import type { WishlistOutcome, WishlistScheduleRow, WishlistSearchResult } from '../../common/wishlist';
import { AppDataSource, type DataSource } from '../database/data-source';
import { LISTED } from '../database/listed';
import { type DjPoolWishlistSearch, djPoolWishlistSearch } from '../database/tables/wishlist';
import { logger } from '../logger';

const DAY_MS = 86_400_000;
const TRANSIENT_RETRY_MS = DAY_MS / 4;
/** How long an item rests after its first, second, … search in a row that found nothing. After one more it is given up. */
const EMPTY_RETRY_DAYS = [1, 2, 4, 8, 16, 30];
const LONGEST_REST_MS = Math.max(...EMPTY_RETRY_DAYS) * DAY_MS;

/** When each item of the wishlist is searched for next. */
export class DjPoolWishlistSearchRepository {
  readonly #db: DataSource;

  constructor(db: DataSource = AppDataSource) {
    this.#db = db;
  }

  getAll(): DjPoolWishlistSearch[] {
    return this.#db.orm.select().from(djPoolWishlistSearch).all();
  }

  /** Gives every item of the wishlist its place in the schedule, and takes away those of removed ones. */
  reconcile(): { created: number; pruned: number } {
    const { created, pruned } = this.#db.transaction(() => ({
      created: this.#db.run(
        `INSERT INTO dj_pool_wishlist_search (wishlistItemId, nextDueAt)
          SELECT id, ? FROM wishlist_items WHERE id NOT IN (SELECT wishlistItemId FROM dj_pool_wishlist_search)`,
        [new Date()],
      ).changes,
      pruned: this.#db.run(
        'DELETE FROM dj_pool_wishlist_search WHERE wishlistItemId NOT IN (SELECT id FROM wishlist_items)',
      ).changes,
    }));
    if (created + pruned > 0)
      logger.info(`[dj-pools] wishlist search schedule reconciled: +${created} created, -${pruned} pruned`);
    return { created, pruned };
  }

  /** The longest due first. What would rest longer than any does was searched for before the clock was set back. */
  getDue(now = new Date()): DjPoolWishlistSearch[] {
    const { status, nextDueAt } = djPoolWishlistSearch;
    const isDue = or(lte(nextDueAt, now), gt(nextDueAt, new Date(now.getTime() + LONGEST_REST_MS)));
    return this.#db.orm
      .select()
      .from(djPoolWishlistSearch)
      .where(and(eq(status, 'active'), isDue))
      .orderBy(asc(nextDueAt))
      .all();
  }

  recordResult({ wishlistItemId, outcome, foundPoolSlug, errorMessage }: WishlistSearchResult): DjPoolWishlistSearch {
    const now = new Date();
    return this.#db.transaction(() => {
      this.#db.orm.insert(djPoolWishlistSearch).values({ wishlistItemId, nextDueAt: now }).onConflictDoNothing().run();
      const isThis = eq(djPoolWishlistSearch.wishlistItemId, wishlistItemId);
      const [{ attemptCount } = { attemptCount: 0 }] = this.#db.orm
        .select()
        .from(djPoolWishlistSearch)
        .where(isThis)
        .all();
      return this.#db.orm
        .update(djPoolWishlistSearch)
        .set({
          lastAttemptAt: now,
          lastOutcome: outcome,
          lastError: (outcome === 'transient' && errorMessage) || null,
          ...nextStep(outcome, attemptCount, now),
          ...(isFound(outcome) && { foundPoolSlug: foundPoolSlug ?? null }),
        })
        .where(isThis)
        .returning()
        .get();
    });
  }

  /** Lets these items be searched for as if they were new; all of them when none is named. Yields how many there are. */
  markDueForResearch(itemIds: number[] = []): number {
    const restart = `UPDATE dj_pool_wishlist_search SET status = 'active', attemptCount = 0, nextDueAt = ?, foundAt = NULL,
      foundPoolSlug = NULL, lastOutcome = NULL, lastError = NULL, updatedAt = datetime('now')`;
    const now = new Date();
    if (itemIds.length === 0) return this.#db.run(restart, [now]).changes;
    return this.#db.run(`${restart} WHERE wishlistItemId IN ${LISTED}`, [now, JSON.stringify(itemIds)]).changes;
  }
}

const isFound = (outcome: WishlistOutcome) => outcome === 'found' || outcome === 'partial';

function nextStep(outcome: WishlistOutcome, attempts: number, now: Date): Partial<DjPoolWishlistSearch> {
  const after = (milliseconds: number) => new Date(now.getTime() + milliseconds);
  if (isFound(outcome)) return { status: 'found', foundAt: now };
  // It says nothing about what the pools have.
  if (outcome === 'transient') return { nextDueAt: after(TRANSIENT_RETRY_MS) };
  const restDays = EMPTY_RETRY_DAYS[attempts];
  const attemptCount = attempts + 1;
  return restDays ? { attemptCount, nextDueAt: after(restDays * DAY_MS) } : { attemptCount, status: 'exhausted' };
}

/** As the window gets it. */
export function toScheduleRow(row: DjPoolWishlistSearch): WishlistScheduleRow {
  const { wishlistItemId, status, attemptCount, foundPoolSlug, lastOutcome, lastError } = row;
  return {
    wishlistItemId,
    status,
    attemptCount,
    nextDueAt: row.nextDueAt.toISOString(),
    lastAttemptAt: row.lastAttemptAt?.toISOString() ?? null,
    foundAt: row.foundAt?.toISOString() ?? null,
    foundPoolSlug,
    lastOutcome,
    lastError,
  };
}
