/*
 * Answers requests for curated playlists from a list of records that it leaves unchanged; its only
 * state is the set of favourite ids of each user. The list gives counts in place of the tracks,
 * while a single playlist carries both.
 */
import type { CuratedPlaylistTrack } from '../../ui/playlists/curated/curated-playlist';
import { type CloudRequest, Refused, type Routes, signedIn } from './routes';

/** As the cloud keeps it. */
interface CuratedRecord {
  id: string;
  title: string;
  provider: string;
  description?: string;
  externalUrl?: string;
  coverImageUrl?: string;
  coverImageData?: object;
  coverImageMimeType?: string;
  bpmMin?: number;
  bpmMax?: number;
  tracksData: CuratedPlaylistTrack[];
}

/** Lists curated playlists, finds them by words, genres and speed, and remembers each user's favourites. */
export function curatedPlaylistRoutes(records: CuratedRecord[]): Routes {
  const favorites = new Map<string, Set<string>>();
  const favoritesOf = (request: CloudRequest): Set<string> => {
    const user = signedIn(request);
    const ids = favorites.get(user) ?? new Set();
    // Stored even when new, so that an id which a caller adds to the returned set is kept.
    favorites.set(user, ids);
    return ids;
  };
  const find = ({ params }: CloudRequest): CuratedRecord => {
    const record = records.find(({ id }) => id === params.id);
    if (!record) throw new Refused(404, { message: 'There is no such playlist.' });
    return record;
  };

  return {
    'GET /playlists/curated': (request) => {
      const favoriteIds = favoritesOf(request);
      const { query } = request;
      // A missing number reads as 0: without `limit` the page is empty.
      const [limit, offset] = ['limit', 'offset'].map((name) => Number(query.get(name))) as [number, number];
      const [slowest, fastest] = ['bpmMin', 'bpmMax'].map((name) => Number(query.get(name)));
      const genres = query.getAll('genres');
      // Speeds match where the ranges overlap: a playlist from 120 to 126 is found by 125 to 130,
      // since 120 <= 130 and 126 >= 125. Without `bpmMax` speed is not looked at. One track of a
      // wanted genre is enough, and `showFavoritesOnly` counts by being there, whatever its value.
      const found = records.filter(
        ({ id, title, bpmMin = 0, bpmMax = 0, tracksData }) =>
          title.toLowerCase().includes(query.get('search')?.toLowerCase() ?? '') &&
          (!fastest || (bpmMin <= fastest && bpmMax >= (slowest ?? 0))) &&
          (genres.length === 0 || tracksData.some(({ genre }) => genres.includes(genre ?? ''))) &&
          (!query.has('showFavoritesOnly') || favoriteIds.has(id)),
      );
      const data = found.slice(offset, offset + limit).map(({ tracksData, ...record }) => ({
        ...record,
        ...countsOf(tracksData),
      }));
      // `total` counts all matches, not just this page.
      return { data, total: found.length, limit, offset };
    },
    'GET /playlists/curated/:id': (request) => {
      signedIn(request);
      const record = find(request);
      return { ...record, ...countsOf(record.tracksData) };
    },
    'POST /playlists/curated/:id/favorite': (request) => void favoritesOf(request).add(find(request).id),
    'DELETE /playlists/curated/:id/favorite': (request) => void favoritesOf(request).delete(find(request).id),
    'GET /playlists/genres': () =>
      [...new Set(records.flatMap(({ tracksData }) => tracksData.flatMap(({ genre }) => genre ?? [])))].sort(),
    'GET /playlists/favorites': (request) => [...favoritesOf(request)],
  };
}

/**
 * Tracks without a genre count only in `trackCount`: two of house and one without give 3, and
 * house 2.
 */
function countsOf(tracks: CuratedPlaylistTrack[]) {
  const names = [...new Set(tracks.flatMap(({ genre }) => genre ?? []))];
  const genreCounts = names.map((name) => ({ name, count: tracks.filter(({ genre }) => genre === name).length }));
  return { trackCount: tracks.length, genreCounts };
}
