import { StoppedError } from './jobs';
import { logger } from './logger';

/**
 * Starts work that nobody waits for: a timer's, a listener's, whatever follows a finished step. Its failure is logged
 * here, since one that nobody meets would end the application. Work that was stopped has not failed.
 */
export function inBackground(doing: string, work: () => unknown): void {
  void (async () => {
    try {
      await work();
    } catch (error) {
      if (!(error instanceof StoppedError)) logger.error(`Error ${doing}:`, error);
    }
  })();
}
