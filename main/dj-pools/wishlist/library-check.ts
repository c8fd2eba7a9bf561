import type { LibraryCheck, WishlistItem } from '../../../common/wishlist';
import { inGroups, runWithConcurrency } from '../../concurrency';
import { buildFtsQueryString } from '../../database/full-text/clean-fts';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import type { TrackMatching } from '../../library/tracks/track-matching';
import { sanitizeTitleForMatching } from '../../matching/text-similarity';

type Wish = Pick<WishlistItem, 'id' | 'artist' | 'title'>;

const CHECKS_AT_ONCE = 4;
const MOST_MATCHES = 5;
const GROUP_SIZE = 200;

/**
 * Changes with every track that comes, goes, turns up missing or is read or renamed. SQLite answers it from an index and
 * from the first record of the text index, which changes with each of its entries.
 */
const LIBRARY_STATE = `SELECT count(*) AS trackCount, sum(isDeleted) AS deletedCount, max(scannedAt) AS scannedAt,
  (SELECT hex(block) FROM tracks_fts_data WHERE id = 10) AS names FROM tracks INDEXED BY IDX_tracks_folderId`;

/** Which of these questions the text index has any answer to. Far quicker than to have the answers in order. */
const ANSWERED = `SELECT CAST(key AS INTEGER) AS place FROM json_each(?)
  WHERE EXISTS (SELECT 1 FROM tracks_fts WHERE tracks_fts MATCH value)`;

/** Finds the wishes that have come true: songs that are in the library, with their files. */
export class WishlistLibraryCheck {
  readonly #trackMatching: TrackMatching;
  readonly #runner: SqlQueryRunner;
  /** How often each wish was found, by artist and title, as long as the library stays as it was. */
  readonly #known = new Map<string, number>();
  #libraryState = '';

  constructor(trackMatching: TrackMatching, runner: SqlQueryRunner) {
    this.#trackMatching = trackMatching;
    this.#runner = runner;
  }

  /** In the order of the wishes. */
  async check(wishes: Wish[]): Promise<LibraryCheck[]> {
    const state = JSON.stringify(await this.#runner.query(LIBRARY_STATE));
    if (state !== this.#libraryState) this.#known.clear();
    this.#libraryState = state;
    const counts = new Map(this.#known);
    const unknown = wishes.filter((wish) => !counts.has(keyOf(wish)));
    for (const group of inGroups(unknown, GROUP_SIZE)) {
      const likely = await this.#findLikely(group);
      for (const wish of group) counts.set(keyOf(wish), 0);
      await runWithConcurrency(
        likely,
        async (wish) => counts.set(keyOf(wish), await this.#countMatches(wish)),
        CHECKS_AT_ONCE,
      );
    }
    // Another check may have seen a newer library meanwhile.
    if (state === this.#libraryState) for (const [key, count] of counts) this.#known.set(key, count);
    return wishes.map((wish) => {
      const matchCount = counts.get(keyOf(wish)) ?? 0;
      return { wishlistItemId: wish.id, hasMatch: matchCount > 0, matchCount };
    });
  }

  /** Most wishes are not in the library at all. */
  async #findLikely(wishes: Wish[]): Promise<Wish[]> {
    const questions = wishes.map(({ artist, title }) => {
      const names = buildFtsQueryString(artist).replaceAll(' AND ', ' OR ');
      const words = buildFtsQueryString(sanitizeTitleForMatching(title));
      return names && words ? `artist: (${names}) AND title: (${words})` : '""';
    });
    const answered = await this.#runner.query<{ place: number }>(ANSWERED, [JSON.stringify(questions)]);
    return answered.flatMap(({ place }) => wishes[place] ?? []);
  }

  async #countMatches({ artist, title }: Wish): Promise<number> {
    const query = { artist, title, disableSwapFallback: true };
    const matches = await this.#trackMatching.matchTracks(query, MOST_MATCHES);
    return matches.filter(({ isMissing, isDoubtful }) => !isMissing && !isDoubtful).length;
  }
}

const keyOf = ({ artist, title }: Wish) => JSON.stringify([artist, title]);
