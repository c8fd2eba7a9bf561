/*
 * Lists the playlist files under MyLists as crates for the import, with the folders as their tree.
 * Tracks are read and matched only when the import calls readTracks.
 */
import { basename, dirname, join, relative, sep } from 'node:path';
import { PLAYLIST_EXTENSION, VirtualDJPlaylistReader } from '../../virtualdj/playlist-reader';
import { resolveStoredPath } from '../../virtualdj/stored-path';
import type { ProgramCrate } from '../import/crate-import';
import type { DjTrackMatcher } from '../import/track-matcher';
import type { LocationOf } from '../program-sync';

/** The playlists beside one database. Those that are only a rule count as unreadable. */
export async function listPlaylists(
  { basePath, volumePath }: LocationOf<'virtualdj'>,
  matcher: DjTrackMatcher,
): Promise<ProgramCrate[]> {
  const folder = join(basePath, 'MyLists');
  const reader = new VirtualDJPlaylistReader(folder);
  // A missing folder simply means no playlists.
  const files = (await reader.exists()) ? await reader.getAllPlaylistFiles() : [];
  return files.map((sourceFile) => {
    const name = basename(sourceFile, PLAYLIST_EXTENSION);
    // Empty for a playlist at the top, which then has no parent. Elsewhere the separators of the
    // platform become slashes, so House\Deep turns into House/Deep.
    const parentPath = relative(folder, dirname(sourceFile)).split(sep).join('/');
    const readTracks = async () => {
      const playlist = await reader.readPlaylistFile(sourceFile, parentPath);
      // Undefined says that there is no track list, which differs from an empty playlist.
      if (!playlist || playlist.isFilterFolder) return undefined;
      return playlist.trackPaths.map((path) => matcher.findMatchingTrack(resolveStoredPath(path, volumePath)));
    };
    return {
      name,
      path: parentPath ? `${parentPath}/${name}` : name,
      parentPath: parentPath || null,
      sourceFile,
      readTracks,
    };
  });
}
