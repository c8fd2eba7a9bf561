import type { DjCrateModification } from '../../../common/dj';
import { askMain } from '../../kit/ask-main';

/** Carries the user's choices into the DJ programs before a track is deleted. Rejects with all that did not go as chosen. */
export async function modifyCrates(deletedTrackId: number, modifications: DjCrateModification[]): Promise<void> {
  if (modifications.length === 0) return;
  const { success, errors } = await askMain('dj:crates:modify', { deletedTrackId, modifications });
  if (success) return;
  throw new Error(
    errors.map(({ crateId, crateName, error }) => (crateId === 0 ? error : `${crateName}: ${error}`)).join('\n'),
  );
}
