import { desktopShell, type ShellWindow } from '../../platform/desktop-shell';
import { addBreadcrumb } from '../diagnostics/breadcrumbs';
import { recordDiagnostic } from '../diagnostics/diagnostic-report';
import { logger } from '../logger';

/** A page that dies again within this time would probably go on dying. */
const RELAPSE_MS = 60_000;

/** Records the death of the page's process and loads the page again, so that the user is not left with a blank window. */
export function recoverPage(window: ShellWindow): void {
  let lastCrash = Number.NEGATIVE_INFINITY;
  window.on('page-gone', async (details) => {
    const isRelapse = Date.now() - lastCrash < RELAPSE_MS;
    lastCrash = Date.now();
    recordPageCrash(details);
    const { url } = window;
    try {
      if (isRelapse) {
        // A dead page can show no message.
        await window.load('about:blank');
        const message = `The window has stopped working again. What happened is in the logs: ${logger.getLogDir()}`;
        await desktopShell().dialogs.showError('Harbenlow', message);
      }
      await window.load(url);
    } catch (error) {
      logger.error('[RENDERER] Failed to load the page again:', error);
    }
  });
}

function recordPageCrash({ reason, exitCode }: { reason: string; exitCode: number }): void {
  addBreadcrumb('renderer', 'render-process-gone', { reason, exitCode });
  logger.error('[RENDERER] render-process-gone', { reason, exitCode });
  try {
    recordDiagnostic('rendererCrash', new Error(`renderer process gone: reason=${reason} exitCode=${exitCode}`));
  } catch (failure) {
    logger.error('[RENDERER] Failed to record renderer crash:', failure);
  }
}
