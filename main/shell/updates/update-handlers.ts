/*
 * Passes the window's update requests on to the updater, which may be absent. A check then answers
 * null, while a download or a restart is refused with 'no-update-feed'.
 */
import { logger } from '../../logger';
import { handle } from '../requests';
import { requireUpdater, type Updater } from './updater';

/** The updater logs its failures, also those of the checks that nobody asked for. */
const isLogged = { failure: () => undefined };

export function setupUpdateHandlers(updater?: Updater): void {
  handle(
    'check-for-updates',
    () => {
      logger.info('Manually checking for updates...');
      return updater ? updater.checkForUser() : null;
    },
    isLogged,
  );
  handle(
    'download-update',
    async () => {
      logger.info('Starting update download...');
      // Answers only when the download is complete. A second request meanwhile joins the one under
      // way.
      await requireUpdater(updater).download();
      return true;
    },
    isLogged,
  );
  handle('restart-and-install', () => {
    logger.info('Restarting to install update...');
    return requireUpdater(updater).quitAndInstall();
  });
}
