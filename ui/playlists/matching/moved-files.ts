import type { FoundTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';

/** A file that was moved or renamed comes into the library as a new track, and the old one stays there as gone. */
export const isMoved = (before: FoundTrack, now: FoundTrack): boolean =>
  before.isMissing &&
  !now.isMissing &&
  before.tags?.fileSize !== undefined &&
  before.tags.fileSize === now.tags?.fileSize &&
  before.tags.duration === now.tags.duration;

/** Where files are now that no search for the song itself would find. */
export async function findMoved(files: readonly FoundTrack[]): Promise<FoundTrack[]> {
  const search = async (file: FoundTrack) => {
    const { artist, title } = file.tags ?? {};
    if (!file.isMissing || !title) return [];
    const found = await askMain('track:match', { artist: artist?.join(', ') || undefined, title });
    return found.filter((other) => isMoved(file, other));
  };
  return (await Promise.all(files.map(search))).flat();
}
