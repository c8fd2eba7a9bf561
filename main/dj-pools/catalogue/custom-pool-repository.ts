/*
 * Reads and writes the user's own pools in one table through Drizzle's synchronous calls. Rows
 * pass through toCustomPool on their way out, so callers get createdAt as ISO text and no id.
 */
import { asc, eq } from 'drizzle-orm';
import type { CustomPool } from '../../../common/dj-pools';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { customDjPools } from '../../database/tables/dj-pools';

/** The record pools that the user has added to the known ones. */
export class CustomDjPoolRepository {
  readonly #db: DataSource;

  constructor(db: DataSource = AppDataSource) {
    this.#db = db;
  }

  /** Oldest first. */
  findAll(): CustomPool[] {
    // The id settles the order of pools created at the same time.
    return this.#db.orm
      .select()
      .from(customDjPools)
      .orderBy(asc(customDjPools.createdAt), asc(customDjPools.id))
      .all()
      .map(toCustomPool);
  }

  findBySlug(slug: string): CustomPool | undefined {
    const row = this.#db.orm.select().from(customDjPools).where(eq(customDjPools.slug, slug)).get();
    return row && toCustomPool(row);
  }

  create(pool: Omit<CustomPool, 'createdAt'>): CustomPool {
    // The caller gives no createdAt. It is read from the row that the insert returns.
    return toCustomPool(this.#db.orm.insert(customDjPools).values(pool).returning().get());
  }

  deleteBySlug(slug: string): void {
    // A slug without a row deletes nothing and raises no error.
    this.#db.orm.delete(customDjPools).where(eq(customDjPools.slug, slug)).run();
  }
}

function toCustomPool({ slug, displayName, homepageUrl, createdAt }: typeof customDjPools.$inferSelect): CustomPool {
  return { slug, displayName, homepageUrl, createdAt: createdAt.toISOString() };
}
