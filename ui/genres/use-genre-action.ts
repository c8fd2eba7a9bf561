import { useCallback } from 'react';
import { showNotice, TOOL_NOTICE } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';

/** Tells the user what came of an analysis or an edit. Resolves with true when it went well. */
export function useGenreAction() {
  const text = useText();
  return useCallback(
    async (action: Promise<void>, failure: MessageKey, success?: string): Promise<boolean> => {
      try {
        await action;
        if (success) showNotice(success, 'success', TOOL_NOTICE);
        return true;
      } catch (error) {
        console.error(`${text(failure)}:`, error);
        showNotice(explainFailure(error as Error, text) || text(failure), 'error', TOOL_NOTICE);
        return false;
      }
    },
    [text],
  );
}
