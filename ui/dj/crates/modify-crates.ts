import type { DjCrateModification } from '../../../common/dj';
import { askMain } from '../../kit/ask-main';
import { explainFailure } from '../../locales/explain-failure';
import type { Text } from '../../locales/use-text';

/** Carries the user's choices into the DJ programs before a track is deleted. Rejects with all that did not go as chosen. */
export async function modifyCrates(
  deletedTrackId: number,
  modifications: DjCrateModification[],
  text: Text,
): Promise<void> {
  if (modifications.length === 0) return;
  const { success, cratesModified, errors } = await askMain('dj:crates:modify', { deletedTrackId, modifications });
  if (success) return;
  const lines = errors.map(({ crateId, crateName, ...failure }) => {
    const reason = explainFailure(failure, text);
    return crateId === 0 ? reason : text('reason.about', { name: crateName, reason });
  });
  if (cratesModified > 0) lines.push(text('crate-picker.some-changed', { count: cratesModified }));
  throw new Error(lines.join('\n'));
}
