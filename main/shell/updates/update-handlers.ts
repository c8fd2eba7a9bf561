import { logger } from '../../logger';
import { handle } from '../requests';
import { requireUpdater, type Updater } from './updater';

export function setupUpdateHandlers(updater?: Updater): void {
  handle('check-for-updates', () => {
    logger.info('Manually checking for updates...');
    return requireUpdater(updater).checkForUser();
  });
  handle('download-update', async () => {
    logger.info('Starting update download...');
    await requireUpdater(updater).download();
    return true;
  });
  handle('restart-and-install', () => {
    logger.info('Restarting to install update...');
    return requireUpdater(updater).quitAndInstall();
  });
}
