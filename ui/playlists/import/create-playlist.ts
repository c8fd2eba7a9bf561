/*
 * Builds a playlist record from parsed rows, with tracks that refer to their artists by id, as a
 * cloud response does. Names are cleaned first, and all ids are derived from the cleaned names.
 */
import type { ResourceResponse } from '../cloud-records';
import { songId } from '../links/track-links-key';
import { withOwnIds } from '../store/track-list';
import type { ParsedPlaylistTrack } from './parsed-playlist';

const LONGEST_NAME = 200;
const LONGEST_PLAYLIST_NAME = 100;

/**
 * The second trim removes a space that the cut may have left at the end.
 */
const cut = (name = '', length = LONGEST_NAME) => name.trim().slice(0, length).trim();

/** Makes a playlist of the songs of a file or text, in the form in which playlists come from everywhere. */
export function createUniversalPlaylist(
  rows: readonly ParsedPlaylistTrack[],
  name = 'Imported Playlist',
  source: 'file' | 'text' | 'universal' = 'universal',
): ResourceResponse {
  const songs = rows.map(({ artist, title }) => ({ artist: cut(artist), name: cut(title) || 'Unknown' }));
  // An empty artist adds nothing here, and its song gets an empty `artist_ids` below, so no id
  // points to a missing artist.
  const artists = new Set(songs.flatMap(({ artist }) => artist || []));
  const toId = (artist: string) => `artist-${artist}`;
  return {
    data: {
      source: 'universal',
      type: 'playlist',
      id: `${source}-${Date.now()}`,
      name: cut(name, LONGEST_PLAYLIST_NAME) || 'Imported Playlist',
      total_tracks: songs.length,
    },
    tracks: withOwnIds(
      songs.map((song) => ({
        id: songId(song.artist, song.name),
        name: song.name,
        artist_ids: song.artist ? [toId(song.artist)] : [],
      })),
    ),
    artists: [...artists].map((artist) => ({ id: toId(artist), name: artist })),
  };
}
