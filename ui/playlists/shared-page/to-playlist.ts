/*
 * Converts a shared record from the cloud into the playlist form of the app, track by track. The
 * prefix on the playlist's id marks it as shared, and missing values become undefined or null as
 * each field has it.
 */
import { normalizeKeyToCamelot } from '../../../common/camelot';
import { songId } from '../links/track-links-key';
import type { UniversalPlaylist, UniversalPlaylistTrack } from '../playlist';
import type { SharedPlaylistTrack, UserPlaylist } from '../user-playlists';

/** What somebody has shared, as all screens show playlists. */
export function sharedPlaylistToUniversal(record: UserPlaylist): UniversalPlaylist {
  const { id, title, description, coverImageUrl, tracksData } = record;
  return {
    id: `shared-${id}`,
    name: title,
    description: description ?? undefined,
    thumbnail: coverImageUrl ?? undefined,
    tracks: (tracksData ?? []).map(toTrack),
  };
}

function toTrack(track: SharedPlaylistTrack): UniversalPlaylistTrack {
  // A track without an id gets one made from its artists and title. It uses the artists as
  // recorded, before the placeholder name steps in for an empty list.
  const id = track.trackId || songId(track.artists?.join(', '), track.title);
  const artists = track.artists?.length ? track.artists : ['Unknown Artist'];
  // Artist ids are built from the track's id and the position, such as "t1:artist:0". A tempo of
  // 127.6 becomes 128, and one that is no number becomes null.
  return {
    id,
    name: track.title,
    artists: artists.map((name, index) => ({ id: `${id}:artist:${index}`, name })),
    popularity: track.popularity ?? undefined,
    bpm: typeof track.bpm === 'number' ? Math.round(track.bpm) : null,
    key: normalizeKeyToCamelot(track.key),
    energy: track.energy ?? null,
    danceability: track.danceability ?? null,
    genres: track.genres ?? undefined,
    styles: track.styles ?? undefined,
    releaseYear: track.releaseYear ?? null,
  };
}
