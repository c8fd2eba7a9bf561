import type { TextToolChange, TextToolEdit, TextToolResult } from '../../common/tags';
import { askMain } from '../kit/ask-main';
import { useMetadataQueueStore } from '../tags/metadata-queue-store';

/** Half a million edits in one message would hold up both sides for a second. */
const EDITS_AT_ONCE = 5000;

/** Has the changes made as one action: when a part of them fails, those before it are taken back. */
export async function applyEdits(changes: TextToolChange[]): Promise<TextToolResult> {
  const batchId = crypto.randomUUID();
  const result = { successCount: 0, failedCount: 0 };
  try {
    for (const part of inParts(changes, EDITS_AT_ONCE)) {
      const { successCount, failedCount } = await askMain('text-tools:apply', part.map(editOf), batchId);
      result.successCount += successCount;
      result.failedCount += failedCount;
    }
    return result;
  } catch (error) {
    if (result.successCount > 0) await useMetadataQueueStore.getState().cancelBatch(batchId);
    throw error;
  }
}

const editOf = ({ trackId, field, arrayIndex, newValue, currentValue }: TextToolChange): TextToolEdit => ({
  trackId,
  field,
  ...(arrayIndex !== undefined && { arrayIndex }),
  newValue,
  currentValue,
});

/** Parts of this length or a little more: the changes of one track, which stand together, stay so. */
export function* inParts<Change extends { trackId: number }>(changes: Change[], length: number): Generator<Change[]> {
  for (let start = 0, end = 0; start < changes.length; start = end) {
    end = start + length;
    while (end < changes.length && changes[end]?.trackId === changes[end - 1]?.trackId) end++;
    yield changes.slice(start, end);
  }
}
