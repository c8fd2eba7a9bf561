import type { DeletedFileItem } from '../../../common/library';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { audioUrl } from '../tracks/player-track';

/** A deleted file has no place in the library, and must not be taken for the track that has the same number there. */
export const playerIdOf = (deletedFileId: number) => `deleted-${deletedFileId}`;

export function playDeletedCopy(file: DeletedFileItem): void {
  const { show, playTrack } = useMediaPlayerStore.getState();
  show();
  playTrack({
    id: playerIdOf(file.id),
    title: file.title || file.filename,
    artist: file.artist ?? '',
    duration: file.duration ?? 0,
    url: audioUrl(file.deletedPath),
    filePath: file.deletedPath,
  });
}

/** Some systems do not let go of a file that is being played. */
export function stopDeletedCopies(deletedFileIds: number[]): void {
  const { currentTrack, cleanup } = useMediaPlayerStore.getState();
  if (currentTrack && deletedFileIds.map(playerIdOf).includes(currentTrack.id)) cleanup();
}
