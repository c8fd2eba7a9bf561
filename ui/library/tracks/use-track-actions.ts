import { useState } from 'react';
import type { DjCrateMembership } from '../../../common/dj';
import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { analytics } from '../../services/analytics';

/** A busy sign that only flashes would disturb more than it tells. */
const MIN_RESCAN_MS = 250;

/** What can be done with one track besides playing it. */
export function useTrackActions(track: SerializedTrack | undefined) {
  const [isRescanning, setRescanning] = useState(false);

  /** True when the file manager shows the file. */
  const handleOpenExplorer = async (): Promise<boolean> => {
    return track !== undefined && askMain('track:openInExplorer', track.filePath, track.id);
  };

  /** Reads the tags again. The answer knows no cue points and no drive, so those stay as they were. */
  const handleRescanTrack = async (): Promise<SerializedTrack | undefined> => {
    if (!track) return undefined;
    setRescanning(true);
    try {
      const [read] = await Promise.all([
        askMain('track:rescanTags', track.id),
        new Promise((resolve) => setTimeout(resolve, MIN_RESCAN_MS)),
      ]);
      const { cueCount, loopCount, isVolumeOffline } = track;
      return { ...read, cueCount, loopCount, isVolumeOffline };
    } finally {
      setRescanning(false);
    }
  };

  /** The crates that would keep an entry of the track when it is deleted. Nothing is ever changed in djay Pro. */
  const findCrates = async (): Promise<DjCrateMembership[]> => {
    const crates = track ? await askMain('dj:crates:get-for-track', track.id) : [];
    return crates.some(({ djAppSlug }) => djAppSlug !== 'djay') ? crates : [];
  };

  /** Moves the file to the Deleted folder. True when it went. */
  const handleDelete = async (): Promise<boolean> => {
    if (!track) return false;
    const { currentTrack, cleanup } = useMediaPlayerStore.getState();
    // Some systems do not let go of a file that is being played.
    if (currentTrack?.dbTrackId === track.id) cleanup();
    try {
      const isDeleted = await askMain('track:deleteFromDisk', track.id);
      if (isDeleted) analytics.logTrackDelete('my_music');
      return isDeleted;
    } catch (error) {
      console.error('Failed to delete track:', error);
      return false;
    }
  };

  return { isRescanning, handleOpenExplorer, handleRescanTrack, findCrates, handleDelete };
}
