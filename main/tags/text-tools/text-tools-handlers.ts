import type { DataSource } from '../../database/data-source';
import { handleWithAuth } from '../../shell/requests';
import type { TagEditor } from '../change-log/tag-editor';
import { applyTextEdits } from './apply-text-edits';
import { previewTextTool } from './text-tool-preview';

export function setupTextToolsHandlers(editor: TagEditor, db: DataSource): void {
  handleWithAuth('text-tools:preview', (_request, preview) => previewTextTool(db, preview));
  handleWithAuth('text-tools:apply', (_request, edits) => applyTextEdits(editor, edits));
}
