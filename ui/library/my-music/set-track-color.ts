import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { tracksChanged } from '../tracks-changed';

/** Shows the new colour at once, and takes it back when it could not be stored. */
export async function setTrackColor(track: SerializedTrack, color: string | undefined): Promise<void> {
  // Asked for before the list is, in case that is loaded anew: the answer then knows the colour.
  const storing = askMain('track:setColor', track.id, color ?? null);
  void tracksChanged({ changed: [{ ...track, tags: { ...track.tags, color } }] });

  const stored = await storing.catch((error) => {
    console.error('Failed to update track color:', error);
    return null;
  });
  if (!stored) await tracksChanged({ changed: [track] });
}
