import { usePlaylistStore } from '../store/playlist-store';
import type { UserPlaylist } from '../user-playlists';

export const MOST_TITLE_LETTERS = 200;
export const MOST_DESCRIPTION_LETTERS = 1000;

export interface PlaylistDetails {
  title: string;
  description: string;
}

export const detailsOf = ({ title, description }: Pick<UserPlaylist, 'title' | 'description'>): PlaylistDetails => ({
  title,
  description: description ?? '',
});

/** What the cloud has to be told of new details. Nothing when they are the same. */
export function detailChanges(
  { title, description }: PlaylistDetails,
  saved: Pick<UserPlaylist, 'title' | 'description'>,
): { title?: string; description?: string | null } | undefined {
  const before = detailsOf(saved);
  const changes = {
    ...(title.trim() !== before.title && { title: title.trim() }),
    ...(description.trim() !== before.description && { description: description.trim() || null }),
  };
  return Object.keys(changes).length > 0 ? changes : undefined;
}

/** The open playlist goes by the same name as in the cloud. That is no change that could get lost. */
export function showDetails(playlistId: string, { title, description }: PlaylistDetails): void {
  usePlaylistStore.getState().updatePlaylist({ name: title, description }, playlistId, { markModified: false });
}
