import { useCallback } from 'react';
import { showNotice } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { useLibraryScanStore } from './library-scan-store';

const MOST_NAMES = 3;

/** Tells which folders and files a scan could not read, once it has come to its end. */
export function useUnreadNotice(): (isDone: boolean) => void {
  const text = useText();
  return useCallback(
    (isDone) => {
      const { errors, advice } = useLibraryScanStore.getState().libraryScanProgress;
      if (isDone) for (const failure of advice) showNotice(explainFailure(failure, text), 'warning');
      if (!isDone || errors.length === 0) return;
      const names = errors.slice(0, MOST_NAMES).map(pathIn).join(', ');
      const more = errors.length > MOST_NAMES ? ', ...' : '';
      showNotice(text('scan-library.unread', { count: errors.length, names: names + more }), 'warning');
    },
    [text],
  );
}

/** The reports of a scan name what they are about: "Error scanning /Music: Folder does not exist". */
const pathIn = (error: string) => /(?:^| )((?:\/|\\\\|[A-Z]:\\).*?)(?:: |$)/.exec(error)?.[1] ?? error;
