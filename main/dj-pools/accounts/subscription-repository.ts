/*
 * Keeps the accounts in a table by the slug of their pool, and turns a row into what is sent to
 * the window. The setters go through one private update, so each of them names only the column
 * that it changes. Rows are read with their times as `Date`, and `toPoolSubscription` makes texts
 * of them last.
 */
import { asc, eq } from 'drizzle-orm';
import type { PoolSubscription } from '../../../common/dj-pools';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { type DjPoolSubscription, djPoolSubscriptions } from '../../database/tables/dj-pools';

/** The user's accounts at record pools. What is set for a pool without an account changes nothing. */
export class DjPoolSubscriptionRepository {
  readonly #db: DataSource;

  constructor(db: DataSource = AppDataSource) {
    this.#db = db;
  }

  /** Oldest first. */
  list(): DjPoolSubscription[] {
    const { addedAt, slug } = djPoolSubscriptions;
    // The slug settles the order of accounts that were added at the same moment, so the list stays
    // the same from one read to the next.
    return this.#db.orm.select().from(djPoolSubscriptions).orderBy(asc(addedAt), asc(slug)).all();
  }

  findBySlug(slug: string): DjPoolSubscription | undefined {
    return this.#db.orm.select().from(djPoolSubscriptions).where(eq(djPoolSubscriptions.slug, slug)).get();
  }

  /** An account that is there already stays as it is. */
  add(slug: string): DjPoolSubscription {
    this.#db.orm.insert(djPoolSubscriptions).values({ slug }).onConflictDoNothing().run();
    // On a conflict the insert writes nothing, so the row is read back. That serves a new account
    // and a known one alike.
    const added = this.findBySlug(slug);
    if (!added) throw new Error(`The account at ${slug} could not be added.`);
    return added;
  }

  remove(slug: string): void {
    this.#db.orm.delete(djPoolSubscriptions).where(eq(djPoolSubscriptions.slug, slug)).run();
  }

  setEnabled(slug: string, isEnabled: boolean): void {
    this.#update(slug, { isEnabled });
  }

  markRecipeRecorded(slug: string): void {
    this.#update(slug, { hasRecordedRecipe: true });
  }

  setLastLoginAt(slug: string, lastLoginAt: Date): void {
    this.#update(slug, { lastLoginAt });
  }

  clearLastLoginAt(slug: string): void {
    // Null empties the column. Drizzle leaves an undefined value out of an update, so that would
    // not clear it.
    this.#update(slug, { lastLoginAt: null });
  }

  setLastVerifiedAt(slug: string, lastVerifiedAt: Date): void {
    this.#update(slug, { lastVerifiedAt });
  }

  #update(slug: string, change: Partial<DjPoolSubscription>): void {
    this.#db.orm.update(djPoolSubscriptions).set(change).where(eq(djPoolSubscriptions.slug, slug)).run();
  }
}

/** As the window gets it. */
export function toPoolSubscription(account: DjPoolSubscription): PoolSubscription {
  // The spread comes first, so that the texts after it replace its dates. A time that was never
  // set stays null.
  return {
    ...account,
    lastLoginAt: account.lastLoginAt?.toISOString() ?? null,
    addedAt: account.addedAt.toISOString(),
    lastVerifiedAt: account.lastVerifiedAt?.toISOString() ?? null,
  };
}
