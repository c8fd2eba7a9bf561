/*
 * Answers the window's requests to preview a text tool and to apply the chosen edits.
 */
import type { DataSource } from '../../database/data-source';
import { handleWithAuth } from '../../shell/requests';
import type { TagEditor } from '../change-log/tag-editor';
import { applyTextEdits } from './apply-text-edits';
import { EditParts } from './edit-parts';
import { previewTextTool } from './text-tool-preview';

export function setupTextToolsHandlers(editor: TagEditor, db: DataSource): void {
  handleWithAuth('text-tools:preview', (_request, preview) => previewTextTool(db, preview));
  // Kept across requests, since a long list of edits arrives in several of them. Until the last
  // part the answer is zero counts, and that one brings the counts for the whole list.
  const parts = new EditParts();
  handleWithAuth('text-tools:apply', (_request, edits, part) => {
    const whole = part ? parts.take(edits, part) : edits;
    return whole ? applyTextEdits(editor, whole) : { successCount: 0, failedCount: 0 };
  });
}
