/*
 * Serves playlists page by page in the two ways that the services differ in: by an offset with a
 * flag for more, or by a cursor. Both find the list, work out what comes next from its real songs,
 * and leave the page itself to `answer`. A wrong `total` in a list therefore changes what is
 * reported, but not where the pages end.
 */
import type { ResourceResponse } from '../../ui/playlists/cloud-records';
import { type CloudRequest, Refused, type Routes, signedIn } from './routes';

const SONGS_PER_PAGE = 50;

interface StreamedList {
  /** All three services know it by this id. */
  id: string;
  name: string;
  songs: { artist: string; title: string }[];
  /** What the service says, where it miscounts. */
  total?: number;
  /** Tidal names one more page after each, and gives the last songs again. */
  isEndless?: boolean;
}

/** Knows playlists of Spotify, Apple Music and Tidal, of whatever kind they are asked for. */
export function streamingRoutes(lists: StreamedList[]): Routes {
  const find = (request: CloudRequest): StreamedList => {
    signedIn(request);
    const list = lists.find(({ id }) => id === request.params.id);
    if (!list) throw new Refused(404, { message: 'There is no such playlist.' });
    return list;
  };
  const byOffset = (request: CloudRequest) => {
    const list = find(request);
    const offset = Number(request.query.get('offset'));
    // With 100 songs, offset 0 gives 50 < 100 and there is more; offset 50 gives 100 < 100 and
    // there is not.
    const has_more = offset + SONGS_PER_PAGE < list.songs.length;
    return answer(list, request, offset, { has_more });
  };
  const byCursor = (request: CloudRequest) => {
    const list = find(request);
    // Where the last page starts. 120 songs give 100, and 100 songs give 50 and not 100, because
    // of the subtracted 1.
    const last = Math.floor((list.songs.length - 1) / SONGS_PER_PAGE) * SONGS_PER_PAGE;
    // A cursor is the offset and the page number, such as "50/2". GET has it in the query and POST
    // in the body; without one, reading starts at offset 0 as page 1.
    const [offset = 0, page = 1] = (request.query.get('cursor') ?? request.body?.cursor ?? '0').split('/').map(Number);
    const hasMore = list.isEndless || offset < last;
    // An endless list stays at the last offset while the page number grows: after "100/3" comes
    // "100/4". The cursor is thus new each time although the songs are not.
    const cursor = hasMore ? `${Math.min(offset + SONGS_PER_PAGE, last)}/${page + 1}` : undefined;
    return answer(list, request, offset, { cursor });
  };
  return {
    'GET /spotify/artist/:id/details': byOffset,
    'GET /spotify/:kind/:id': byOffset,
    'GET /apple-music/:kind/:id': byOffset,
    'GET /tidal/:kind/:id': byCursor,
    'POST /tidal/:kind/:id': byCursor,
  };
}

function answer(
  { id, name, songs, total = songs.length }: StreamedList,
  { path, params }: CloudRequest,
  offset: number,
  next: { has_more?: boolean; cursor?: string },
): ResourceResponse {
  const page = songs.slice(offset, offset + SONGS_PER_PAGE);
  // Names each artist of this page once, under the same id that the tracks below refer to. Track
  // ids count through the whole list, so a page that is given again has the same ids.
  const artists = [...new Set(page.map(({ artist }) => artist))].map((artist) => ({
    id: `by-${artist}`,
    name: artist,
  }));
  return {
    data: { source: path.split('/')[1], type: params.kind ?? 'artist', id, name, total_tracks: total },
    tracks: page.map(({ artist, title }, index) => ({
      id: `${id}-${offset + index + 1}`,
      name: title,
      popularity: 90 - ((offset + index) % 60),
      artist_ids: [`by-${artist}`],
      audio_features: { bpm: 118 + (index % 12), musical_key: index % 12, mode: index % 2, energy: 0.7 },
      enrichment: { genres: ['House'], release_year: 2000 + (index % 25) },
    })),
    artists,
    pagination: { limit: SONGS_PER_PAGE, offset, total, ...next },
  };
}
