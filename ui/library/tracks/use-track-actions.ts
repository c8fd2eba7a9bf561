import { useState } from 'react';
import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';

/** A busy sign that only flashes would disturb more than it tells. */
const MIN_RESCAN_MS = 250;

/** What can be done with one track besides playing it. */
export function useTrackActions(track: SerializedTrack | undefined) {
  const [isRescanning, setRescanning] = useState(false);

  /** True when the file manager shows the file. */
  const handleOpenExplorer = async (): Promise<boolean> => {
    return track !== undefined && askMain('track:openInExplorer', track.filePath, track.id);
  };

  /** Reads the tags again. The answer knows no chosen DJ program, so the counts of its cue points and loops stay. */
  const handleRescanTrack = async (): Promise<SerializedTrack | undefined> => {
    if (!track) return undefined;
    setRescanning(true);
    try {
      const [read] = await Promise.all([
        askMain('track:rescanTags', track.id),
        new Promise((resolve) => setTimeout(resolve, MIN_RESCAN_MS)),
      ]);
      const { cueCount, loopCount } = track;
      return { ...read, cueCount, loopCount };
    } finally {
      setRescanning(false);
    }
  };

  return { isRescanning, handleOpenExplorer, handleRescanTrack };
}
