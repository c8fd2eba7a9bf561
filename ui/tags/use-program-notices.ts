/*
 * Listens for the main process telling that edits are waiting for a DJ program, and turns each
 * such event into a notice that hides itself after 15 seconds. The kind of refusal decides between
 * a plain hint and a warning with file and reason.
 */
import { useEffect } from 'react';
import { DJ_PROGRAM_NAMES } from '../../common/dj';
import { isRefusal } from '../../common/failures';
import { onMainEvent } from '../kit/main-events';
import { showNotice } from '../kit/notice';
import { fileNameFromPath } from '../kit/values/file-path';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';

/** Tells of DJ programs whose libraries do not take what was changed here. */
export function useProgramNotices(): void {
  const text = useText();
  useEffect(
    () =>
      onMainEvent('dj:edits-waiting', ({ program, path, ...failure }) => {
        // A running program gets the milder notice, without file or reason.
        if (isRefusal(failure, 'program-runs')) {
          showNotice(text('tag-queue.program-open', { program: DJ_PROGRAM_NAMES[program] }), 'info', {
            autoHideDuration: 15_000,
          });
          return;
        }
        const names = { program: DJ_PROGRAM_NAMES[program], file: fileNameFromPath(path) };
        showNotice(text('tag-queue.program-waits', { ...names, reason: explainFailure(failure, text) }), 'warning', {
          autoHideDuration: 15_000,
        });
      }),
    [text],
  );
}
