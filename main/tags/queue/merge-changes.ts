import type { TagValues } from '../../../common/tags';
import type { QueuedChange } from './queued-changes';

/** What a file is to have after all of these changes: the last one of a field decides. */
export function mergeChanges(changes: QueuedChange[]): { values: TagValues; unreadable: QueuedChange[] } {
  const values: Record<string, unknown> = {};
  const unreadable = changes.filter(({ field, newValue }) => {
    try {
      values[field] = newValue === null ? null : JSON.parse(newValue);
      return false;
    } catch {
      // Told by the answer.
      return true;
    }
  });
  return { values, unreadable };
}
