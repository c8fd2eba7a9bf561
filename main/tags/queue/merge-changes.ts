import type { TagValues } from '../../../common/tags';
import type { WrittenTags } from '../../dj/propagation/metadata-update';
import { WRITABLE_FIELDS } from '../writer/field-texts';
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

/** The same for the DJ programs, which know no missing values. */
export function toWrittenTags(values: TagValues): WrittenTags {
  const named = WRITABLE_FIELDS.filter((field) => field !== 'trackNumber' && values[field] !== undefined);
  return Object.fromEntries(named.map((field) => [field, values[field] ?? (field === 'rating' ? 0 : '')]));
}
