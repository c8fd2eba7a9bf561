import type { TrackMatchQuery } from '../../../common/library';
import type { LibraryCheck, WishlistItem } from '../../../common/wishlist';
import { runWithConcurrency } from '../../concurrency';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import type { LibraryMatch } from '../../library/tracks/track-matching';

type Wish = Pick<WishlistItem, 'id' | 'artist' | 'title'>;

const CHECKS_AT_ONCE = 4;
const MOST_MATCHES = 5;

/**
 * Changes with every track that comes, goes, turns up missing or is read or renamed. SQLite answers it from an index and
 * from the first record of the text index, which changes with each of its entries.
 */
const LIBRARY_STATE = `SELECT count(*) AS trackCount, sum(isDeleted) AS deletedCount, max(scannedAt) AS scannedAt,
  (SELECT hex(block) FROM tracks_fts_data WHERE id = 10) AS names FROM tracks INDEXED BY IDX_tracks_folderId`;

/** Finds the wishes that have come true: songs that are in the library, with their files. */
export class WishlistLibraryCheck {
  readonly #matchTracks: (query: TrackMatchQuery, limit: number) => Promise<LibraryMatch[]>;
  readonly #runner: SqlQueryRunner;
  /** The counts of earlier checks, by artist and title, as long as the library stays as it was. */
  readonly #known = new Map<string, number>();
  #libraryState = '';

  constructor(
    trackMatching: { matchTracks(query: TrackMatchQuery, limit: number): Promise<LibraryMatch[]> },
    runner: SqlQueryRunner,
  ) {
    this.#matchTracks = (query, limit) => trackMatching.matchTracks(query, limit);
    this.#runner = runner;
  }

  /** In the order of the wishes. */
  async check(wishes: Wish[]): Promise<LibraryCheck[]> {
    const state = JSON.stringify(await this.#runner.query(LIBRARY_STATE));
    if (state !== this.#libraryState) this.#known.clear();
    this.#libraryState = state;
    return runWithConcurrency(
      wishes,
      async (wish) => {
        const matchCount = await this.#countMatches(wish);
        return { wishlistItemId: wish.id, hasMatch: matchCount > 0, matchCount };
      },
      CHECKS_AT_ONCE,
    );
  }

  async #countMatches({ artist, title }: Wish): Promise<number> {
    const key = JSON.stringify([artist, title]);
    const known = this.#known.get(key);
    if (known !== undefined) return known;
    const matches = await this.#matchTracks({ artist, title, disableSwapFallback: true }, MOST_MATCHES);
    const songs = matches.filter(({ isMissing, isDoubtful }) => !isMissing && !isDoubtful);
    this.#known.set(key, songs.length);
    return songs.length;
  }
}
