import { readCamelotKey } from '../../../common/camelot';
import type { UniversalPlaylist, UniversalPlaylistTrack } from '../playlist';
import type { SharedPlaylistTrack, UserPlaylist } from '../user-playlists';

/** What somebody has shared, as all screens show playlists. */
export function sharedPlaylistToUniversal(
  { id, title, description, coverImageUrl, tracksData }: UserPlaylist,
  userSlug: string,
  playlistSlug: string,
): UniversalPlaylist {
  return {
    id: `shared-${id}`,
    name: title,
    description: description ?? undefined,
    thumbnail: coverImageUrl ?? undefined,
    tracks: (tracksData ?? []).map((track) => toTrack(track, `shared:${userSlug}:${playlistSlug}:${track.position}`)),
  };
}

function toTrack(track: SharedPlaylistTrack, idOfPlace: string): UniversalPlaylistTrack {
  const id = track.trackId || idOfPlace;
  const artists = track.artists?.length ? track.artists : ['Unknown Artist'];
  return {
    id,
    name: track.title,
    artists: artists.map((name, index) => ({ id: `${id}:artist:${index}`, name })),
    popularity: track.popularity ?? undefined,
    bpm: typeof track.bpm === 'number' ? Math.round(track.bpm) : null,
    key: readCamelotKey(track.key),
    energy: track.energy ?? null,
    danceability: track.danceability ?? null,
    genres: track.genres ?? undefined,
    styles: track.styles ?? undefined,
    releaseYear: track.releaseYear ?? null,
  };
}
