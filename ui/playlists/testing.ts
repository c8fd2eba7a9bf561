/*
 * Builds playlist songs, whole playlists and library files for tests from a few words, with fixed
 * values for what a test leaves out.
 */
import type { FoundTrack } from '../../common/library';
import type { UniversalPlaylist, UniversalPlaylistTrack } from './playlist';

/** For tests: "Blue Canal - Harbour" as a song of a playlist, and playlists of such songs. */
export function song(text: string, id = text): UniversalPlaylistTrack {
  // Text without " - " is all name and leaves the artists empty. As the id defaults to the text,
  // equal texts give equal ids.
  const [artist = '', name = ''] = text.includes(' - ') ? text.split(' - ') : ['', text];
  return { id, name, artists: artist ? [{ id: artist, name: artist }] : [] };
}

export const playlistOf = (id: string, ...songs: string[]): UniversalPlaylist => ({
  id,
  name: id,
  tracks: songs.map((text) => song(text)),
});

/**
 * The given values are spread last and win; given tags replace the default tags as a whole.
 */
export const libraryFile = (id: number, values: Partial<FoundTrack> = {}): FoundTrack => ({
  id,
  filePath: `/music/${id}.mp3`,
  isVideo: false,
  folderId: 1,
  scannedAt: null,
  isMissing: false,
  isVolumeOffline: false,
  cueCount: 0,
  loopCount: 0,
  crateCount: 0,
  lastPlayedAtGig: null,
  createdAt: null,
  metadataUpdatedAt: null,
  tags: { title: `File ${id}` },
  ...values,
});
