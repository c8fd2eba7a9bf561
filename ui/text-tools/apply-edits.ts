import type { TextToolChange, TextToolEdit, TextToolResult } from '../../common/tags';
import { askMain } from '../kit/ask-main';

const EDITS_AT_ONCE = 5000;

/** Has the changes made as one action of the user, however many messages it takes to tell them. */
export async function applyEdits(changes: TextToolChange[]): Promise<TextToolResult> {
  const listId = crypto.randomUUID();
  for (let start = 0; ; start += EDITS_AT_ONCE) {
    const edits = changes.slice(start, start + EDITS_AT_ONCE).map(editOf);
    const isLast = start + EDITS_AT_ONCE >= changes.length;
    const result = await askMain('text-tools:apply', edits, { listId, isLast });
    if (isLast) return result;
  }
}

const editOf = ({ trackId, field, arrayIndex, newValue, currentValue }: TextToolChange): TextToolEdit => ({
  trackId,
  field,
  ...(arrayIndex !== undefined && { arrayIndex }),
  newValue,
  currentValue,
});
