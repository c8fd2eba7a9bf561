import { runWithConcurrency } from '../../common/concurrency';
import { isWantedVersion } from '../../common/song-version';
import type { LibraryCheck, WishlistItem } from '../../common/wishlist';
import { buildFtsQueryOfName } from '../database/full-text/clean-fts';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { inGroups } from '../long-work';
import { parseArtistString } from '../matching/artist-names';
import { hasSameName, markDoubtful } from '../matching/same-song';
import { sanitizeTitleForMatching } from '../matching/text-similarity';

type Wish = Pick<WishlistItem, 'id' | 'artist' | 'title'>;

const GROUP_SIZE = 200;
/** One of the threads that answer is left to others. */
const GROUPS_AT_ONCE = 2;
/** A question of the text index that has no answer. */
const NO_WORDS = '""';

/**
 * Changes with every track that comes, goes, turns up missing or is read or renamed. SQLite answers it from an index and
 * from the first record of the text index, which changes with each of its entries.
 */
const LIBRARY_STATE = `SELECT count(*) AS trackCount, sum(isDeleted) AS deletedCount, max(scannedAt) AS scannedAt,
  (SELECT hex(block) FROM tracks_fts_data WHERE id = 10) AS names FROM tracks INDEXED BY IDX_tracks_folderId`;

/**
 * The tracks that have the words of a wish in their names, for many wishes at once. To have the best ones first, as the
 * matching of playlists does, would take nine times as long.
 */
const NAMESAKES = `SELECT wish.key AS place, t.tags ->> 'title' AS title, t.tags -> 'artist' AS artists
  FROM json_each(?) wish CROSS JOIN tracks_fts CROSS JOIN tracks t
  WHERE tracks_fts MATCH wish.value AND t.id = tracks_fts.rowid AND +t.isDeleted = 0 AND +t.isMissing = 0`;

interface Namesake {
  /** Which of the wishes has this namesake. */
  place: number;
  title: string | null;
  /** JSON. */
  artists: string | null;
}

/** Finds the wishes that have come true: songs that are in the library, with their files. */
export class WishlistLibraryCheck {
  readonly #runner: SqlQueryRunner;
  /** How often each wish was found, by artist and title, as long as the library stays as it was. */
  #known = new Map<string, number>();
  #libraryState = '';

  constructor(runner: SqlQueryRunner) {
    this.#runner = runner;
  }

  /** The answers have the order of the wishes. */
  async check(wishes: Wish[]): Promise<LibraryCheck[]> {
    const state = JSON.stringify(await this.#runner.query(LIBRARY_STATE));
    // Another check may still be filling the old one.
    if (state !== this.#libraryState) this.#known = new Map();
    this.#libraryState = state;
    const known = this.#known;
    const groups = [
      ...inGroups(
        wishes.filter((wish) => !known.has(keyOf(wish))),
        GROUP_SIZE,
      ),
    ];
    const count = async (group: Wish[]) => {
      const counts = await this.#countSongs(group);
      for (const [index, wish] of group.entries()) known.set(keyOf(wish), counts[index] ?? 0);
    };
    await runWithConcurrency(groups, count, GROUPS_AT_ONCE);
    return wishes.map((wish) => {
      const matchCount = known.get(keyOf(wish)) ?? 0;
      return { wishlistItemId: wish.id, hasMatch: matchCount > 0, matchCount };
    });
  }

  async #countSongs(wishes: Wish[]): Promise<number[]> {
    const found = await this.#runner.query<Namesake>(NAMESAKES, [JSON.stringify(wishes.map(toIndexQuery))]);
    const songs = wishes.map((): { title: string; artists: string[] }[] => []);
    for (const { place, title, artists } of found)
      songs[place]?.push({ title: title ?? '', artists: [JSON.parse(artists ?? '[]')].flat() });
    return wishes.map((wish, place) => {
      // What counts here is taken off the list, with its notes.
      const judged = markDoubtful(wish, songs[place] ?? []).filter(({ title }) => hasSameName(wish.title, title));
      // Who wishes for a remix has the song itself already, as a rule.
      return judged.filter(({ isDoubtful, title }) => !isDoubtful && isWantedVersion(wish.title, title)).length;
    });
  }
}

/** One of the artists is enough: guests are often left out. */
function toIndexQuery({ artist, title }: Wish): string {
  const words = buildFtsQueryOfName(sanitizeTitleForMatching(title));
  const names = parseArtistString(artist).map(buildFtsQueryOfName).filter(Boolean);
  if (!words || (artist && names.length === 0)) return NO_WORDS;
  const artists = names.map((name) => `(${name})`).join(' OR ');
  return `title: (${words})${artists && ` AND artist: (${artists})`}`;
}

const keyOf = ({ artist, title }: Wish) => JSON.stringify([artist, title]);
