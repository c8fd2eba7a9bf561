/*
 * Reads curated playlists, their genres and the user's favorites from the cloud, and adds or
 * removes a favorite. Each read hands `askCloud` a zod schema along with its path, and the return
 * types here rest on those schemas. The two helpers at the end build the functions that word a
 * failed request.
 */
import { z } from 'zod';
import { askCloud, type CloudOptions, sendToCloud } from '../../services/api';
import type { CloudPage, PagePlace } from '../../services/cloud-pages';
import type { CuratedPlaylistFilters } from './curated-filters';
import { type CuratedPlaylist, curatedPlaylistSchema } from './curated-playlist';

const PLAYLISTS_PER_PAGE = 20;

/**
 * The whole page is described here, not just its entries, because `fetchCuratedPlaylists` needs
 * `total` and `limit` to tell whether another page follows.
 */
const listSchema = z.object({
  data: z.array(curatedPlaylistSchema),
  total: z.number(),
  limit: z.number(),
  offset: z.number(),
});

/** An entry is a name, or a record that has one. */
const genresSchema = z.array(
  z.union([
    z.string(),
    z
      .looseObject({ value: z.string().nullish(), label: z.string().nullish() })
      .transform(({ value, label }) => value || label || ''),
  ]),
);

/**
 * Fetches the page that starts at `offset`. An empty search and an unticked favorites box are
 * given as `undefined` instead of '' and false, and so are both tempo limits when there is no
 * range.
 */
export async function fetchCuratedPlaylists(
  filters: CuratedPlaylistFilters,
  { offset }: Pick<PagePlace, 'offset'>,
  signal?: AbortSignal,
): Promise<CloudPage<CuratedPlaylist>> {
  const { searchTerm, bpmRange, showFavoritesOnly, providers, genres } = filters;
  const answer = await askCloud(listSchema, ['playlists', 'curated'], {
    query: {
      search: searchTerm || undefined,
      bpmMin: bpmRange?.min,
      bpmMax: bpmRange?.max,
      showFavoritesOnly: showFavoritesOnly || undefined,
      sortBy: 'playlistUpdatedAt',
      limit: PLAYLISTS_PER_PAGE,
      offset,
      providers,
      genres,
    },
    signal,
    failure: withDetails('Failed to fetch curated playlists'),
  });
  // A total alone can be too small.
  const isLast = answer.data.length < answer.limit && offset + answer.data.length >= answer.total;
  // Both signs must agree before paging ends. With a total of 40, the page at offset 20 brings 20
  // entries, which is not below the limit of 20, so one more is asked for. At offset 40 it comes
  // back empty, 0 is below 20 and 40 reaches the total, so that one is the last. The limit
  // compared is the one in the answer.
  return { items: answer.data, isLast };
}

export const fetchCuratedPlaylist = (id: string, signal?: AbortSignal): Promise<CuratedPlaylist> =>
  askCloud(curatedPlaylistSchema, ['playlists', 'curated', id], {
    signal,
    failure: withDetails('Failed to fetch playlist'),
  });

/**
 * An entry without a value or a label comes out as an empty string.
 */
export const fetchPlaylistGenres = (): Promise<string[]> =>
  askCloud(genresSchema, ['playlists', 'genres'], { failure: withStatus('Failed to fetch genres') });

export const fetchFavoritePlaylistIds = (): Promise<string[]> =>
  askCloud(z.array(z.string()), ['playlists', 'favorites'], {
    failure: withStatus('Failed to fetch favorite playlists'),
  });

/**
 * Shares its path with `unfavoriteCuratedPlaylist`; the HTTP method alone tells adding from
 * removing.
 */
export async function favoriteCuratedPlaylist(id: string): Promise<void> {
  await sendToCloud(['playlists', 'curated', id, 'favorite'], {
    method: 'POST',
    failure: withStatus('Failed to favorite playlist'),
  });
}

export async function unfavoriteCuratedPlaylist(id: string): Promise<void> {
  await sendToCloud(['playlists', 'curated', id, 'favorite'], {
    method: 'DELETE',
    failure: withStatus('Failed to unfavorite playlist'),
  });
}

function withStatus(firstWords: string): CloudOptions['failure'] {
  return ({ statusText }) => `${firstWords}: ${statusText}`;
}

/**
 * Gives, for example, "Failed to fetch playlist: 404 Not Found. Gone" when the reason is "Gone".
 * Without a reason, `filter(Boolean)` drops the second part, so no ". " is left hanging at the
 * end.
 */
function withDetails(firstWords: string): CloudOptions['failure'] {
  return ({ status, statusText, reason }) =>
    [`${firstWords}: ${status} ${statusText}`, reason].filter(Boolean).join('. ');
}
