import { count, desc, eq, getTableColumns, inArray, sql } from 'drizzle-orm';
import type { NewWishlistItem, WishlistAddition, WishlistItem } from '../../common/wishlist';
import { AppDataSource, type DataSource, type SqlValue } from '../database/data-source';
import { wishlistItems } from '../database/tables/wishlist';
import { giveWay, inGroups } from '../long-work';

/** An import may hold 50,000 tracks. Each group is a transaction of a few milliseconds. */
const GROUP_SIZE = 500;

const INSERT = `INSERT INTO wishlist_items
  (artist, title, bpm, key, genre, label, sourcePlaylistName, sourcePlaylistProvider, sourceRoute, notes)
  VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO NOTHING`;

/** Damaged genres must not take the whole list with them. */
const COLUMNS = {
  ...getTableColumns(wishlistItems),
  genre: sql`CASE WHEN json_valid(${wishlistItems.genre}) THEN ${wishlistItems.genre} END`.mapWith(wishlistItems.genre),
};

/** The tracks that the user wants and does not have. Each stands there once, whatever its capitals. */
export class WishlistRepository {
  readonly #db: DataSource;

  constructor(db: DataSource = AppDataSource) {
    this.#db = db;
  }

  /** Newest first. */
  getAll(): WishlistItem[] {
    const { createdAt, id } = wishlistItems;
    const rows = this.#db.orm.select(COLUMNS).from(wishlistItems).orderBy(desc(createdAt), desc(id)).all();
    return rows.map((row) => ({ ...row, createdAt: row.createdAt.toISOString() }));
  }

  getCount(): number {
    return this.#db.orm.select({ items: count() }).from(wishlistItems).get()?.items ?? 0;
  }

  /** When it fails half-way, the same list can be added again: what is there already is passed over. */
  async addItems(items: NewWishlistItem[]): Promise<WishlistAddition> {
    let added = 0;
    for (const group of inGroups(items, GROUP_SIZE)) {
      this.#db.transaction(() => {
        for (const item of group) added += this.#db.run(INSERT, toValues(item)).changes;
      });
      await giveWay();
    }
    return { added, skipped: items.length - added };
  }

  /** Yields how many there were. */
  async removeByIds(ids: number[]): Promise<number> {
    let removed = 0;
    for (const group of inGroups(ids, GROUP_SIZE)) {
      removed += this.#db.orm.delete(wishlistItems).where(inArray(wishlistItems.id, group)).run().changes;
      await giveWay();
    }
    return removed;
  }

  /** False when there is no such item. */
  updateNotes(id: number, notes: string): boolean {
    return this.#db.orm.update(wishlistItems).set({ notes }).where(eq(wishlistItems.id, id)).run().changes > 0;
  }
}

function toValues(item: NewWishlistItem): SqlValue[] {
  const { artist, title, bpm, key, genre, label, sourcePlaylistName, sourcePlaylistProvider, sourceRoute, notes } =
    item;
  const optional = [bpm, key, genre && JSON.stringify(genre), label, sourcePlaylistName, sourcePlaylistProvider];
  return [artist, title, ...[...optional, sourceRoute, notes].map((value) => value ?? null)];
}
