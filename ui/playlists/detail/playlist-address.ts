/** What the last part of a playlist page's address says: "spotify-playlist-37i9…", "universal-playlist-file-1798…". */
export interface PlaylistAddress {
  /** A word that `findSource` knows, or "universal" for files and texts. */
  sourceType: string;
  /** "playlist", "album", "artist" or "track". */
  resourceType: string;
  /** The source's own, which can hold "-" itself. */
  playlistId: string;
}

export function readPlaylistAddress(part: string | undefined): PlaylistAddress {
  if (!part) throw new Error('No playlist provided via URL');
  const [sourceType = '', resourceType = '', ...id] = part.split('-');
  const playlistId = id.join('-');
  if (!playlistId) throw new Error(`No playlist ID found in URL: ${part}`);
  return { sourceType, resourceType, playlistId };
}

export const playlistAddress = ({ sourceType, resourceType, playlistId }: PlaylistAddress): string =>
  encodeURIComponent([sourceType, resourceType, playlistId].join('-'));
