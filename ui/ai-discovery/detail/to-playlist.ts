import type { UniversalPlaylist, UniversalPlaylistTrack } from '../../playlists/playlist';
import type { AIGeneratedTrack } from '../discovery-records';

const CAMELOT_KEY = /^\d{1,2}[AB]$/;

/**
 * Hands a set of the service over as a playlist. What the user makes of that never comes back here. Songs that the service
 * knows by no id go by their place: one that has moved keeps the id that it had in `earlierIds`.
 */
export function toPlaylist(
  id: string,
  name: string,
  tracks: readonly AIGeneratedTrack[],
  earlierIds: readonly string[] = [],
): UniversalPlaylist {
  const free = new Set(earlierIds);
  const songs = tracks.map(aiTrackToPlaylistTrack).map((song) => {
    const earlierId = free.has(song.id) ? song.id : [...free].find((other) => isPlaceOf(other, song));
    if (earlierId === undefined) return song;
    free.delete(earlierId);
    return { ...song, id: earlierId };
  });
  return { id, name, tracks: songs };
}

const PLACE = /^ai:\d+:/;
const isPlaceOf = (id: string, song: UniversalPlaylistTrack): boolean =>
  PLACE.test(id) && PLACE.test(song.id) && id.replace(PLACE, '') === song.name;

export function aiTrackToPlaylistTrack(track: AIGeneratedTrack): UniversalPlaylistTrack {
  const { trackId, position, title, artist, bpm, camelotKey } = track;
  return {
    id: trackId || `ai:${position}:${title}`,
    name: title,
    artists: [{ id: `${trackId || `ai:${position}`}:artist`, name: artist ?? '' }],
    popularity: track.popularity ?? undefined,
    bpm: bpm == null ? null : Math.round(bpm),
    key: camelotKey && CAMELOT_KEY.test(camelotKey) ? camelotKey : null,
    energy: track.energy ?? null,
    danceability: track.danceability ?? null,
    valence: track.valence ?? null,
    genres: track.genres ?? undefined,
    releaseYear: track.release_year ?? null,
    audioFeatures: track.audioFeatures ?? undefined,
    sources: track.sources ?? undefined,
  };
}
