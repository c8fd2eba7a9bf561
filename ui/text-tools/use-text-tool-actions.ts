/*
 * Wraps the store's runPreview and applyChanges and turns their outcome into notices. Both
 * returned functions catch failures, so a caller may ignore their promises.
 */
import { showNotice, TOOL_NOTICE } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { useTextToolsStore } from './text-tools-store';

/** Runs the tool, and tells what came of it, also on another page. */
export function useTextToolActions() {
  const text = useText();
  const { runPreview, applyChanges } = useTextToolsStore.getState();
  // Prefers the explanation of the error itself and falls back to the general message of the
  // failed action.
  const tellFailure = (error: Error, otherwise: MessageKey) =>
    showNotice(explainFailure(error, text) || text(otherwise), 'error', TOOL_NOTICE);

  const preview = () => runPreview().catch((error) => tellFailure(error, 'text-tools.preview-failed'));

  const apply = async () => {
    try {
      const { successCount, failedCount } = await applyChanges();
      // 5 done and 0 failed is a success, 0 and 5 an error, 3 and 2 an info. The result also
      // completes the message key.
      const severity = failedCount === 0 ? 'success' : successCount === 0 ? 'error' : 'info';
      showNotice(text(`text-tools.applied-${severity}`, { successCount, failedCount }), severity, TOOL_NOTICE);
    } catch (error) {
      tellFailure(error as Error, 'text-tools.apply-failed');
    }
  };
  return { preview, apply };
}
