import type { VariantDownload } from '../../../common/dj-pools';
import { askMain } from '../../kit/ask-main';
import { usePlaylistStore } from '../store/playlist-store';

const ATTEMPTS = 8;
const PAUSE_MS = 750;

/** Takes a file that was downloaded for a song, and no other. A file that the library does not know changes nothing. */
export async function takeInDownload(playlistTrackId: string, { trackId }: VariantDownload): Promise<void> {
  const file = trackId === null ? null : await askMain('track:getById', trackId);
  if (!file) return;
  const { selectOnly, updateTrackMatch } = usePlaylistStore.getState();
  selectOnly(playlistTrackId, file);

  // The file is there before its tags are read.
  for (let attempt = 1, read = file; !read.tags && attempt <= ATTEMPTS; attempt++) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    read = (await askMain('track:getById', file.id)) ?? read;
    if (read.tags) updateTrackMatch(playlistTrackId, file.id, read);
  }
}
