import type { TrackTags } from '../../../common/library';
import { type TagValues, TEXT_TOOL_FIELDS, type TextToolEdit } from '../../../common/tags';
import { logger } from '../../logger';
import type { TagEditor } from '../change-log/tag-editor';
import { isListField } from '../change-log/tag-values';

interface TextEditCounts {
  successCount: number;
  failedCount: number;
}

/** Carries out what the user has chosen of a preview. An edit fails when its text is no longer what it was there. */
export async function applyTextEdits(
  editor: Pick<TagEditor, 'editEach'>,
  edits: TextToolEdit[],
): Promise<TextEditCounts> {
  const start = performance.now();
  logger.info(`[TEXT-TOOLS IPC] Apply: ${edits.length} changes to process`);
  const byTrack = new Map<number, TextToolEdit[]>();
  for (const edit of edits) {
    const ofTrack = byTrack.get(edit.trackId);
    if (ofTrack) ofTrack.push(edit);
    else byTrack.set(edit.trackId, [edit]);
  }
  const counts: number[] = [];
  const tracks = [...byTrack].map(([trackId, ofTrack], index) => ({
    trackId,
    plan: ({ tags }: { tags: TrackTags }) => {
      const { values, count } = editTexts(tags, ofTrack);
      counts[index] = count;
      return count > 0 ? { values } : undefined;
    },
  }));
  let done = 0;
  const onProgress = (tracksDone: number) => {
    done = tracksDone;
  };
  try {
    await editor.editEach(tracks, { source: 'text_tools', onProgress });
  } catch (error) {
    // The counts tell how far it came.
    logger.error('[TEXT-TOOLS IPC] Failed to apply changes:', error);
  }
  const successCount = counts.slice(0, done).reduce((sum, count) => sum + count, 0);
  const failedCount = edits.length - successCount;
  const ms = Math.round(performance.now() - start);
  logger.info(`[TEXT-TOOLS IPC] Apply complete: ${successCount} success, ${failedCount} failed (${ms}ms)`);
  return { successCount, failedCount };
}

/** New values for the fields of one track, and how many of the edits they hold. */
export function editTexts(tags: TrackTags, edits: TextToolEdit[]): { values: TagValues; count: number } {
  const values: Record<string, unknown> = {};
  let count = 0;
  for (const { field, arrayIndex, newValue, currentValue } of edits) {
    const stored: unknown = values[field] ?? tags[field];
    const isElement = isListField(field) && arrayIndex !== undefined;
    const current: unknown = isElement ? Array.isArray(stored) && stored[arrayIndex] : stored;
    const isOutdated = currentValue !== undefined && current !== currentValue;
    if (!TEXT_TOOL_FIELDS.includes(field) || isOutdated || (isElement && typeof current !== 'string')) continue;
    // An emptied one keeps its place until all edits are done, since they name the others by theirs.
    values[field] = isElement ? (stored as string[]).with(arrayIndex, newValue) : newValue;
    count += 1;
  }
  // Two that were changed into the same are one.
  for (const [field, value] of Object.entries(values)) if (Array.isArray(value)) values[field] = [...new Set(value)];
  return { values, count };
}
