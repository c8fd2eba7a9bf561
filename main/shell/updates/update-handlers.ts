import { handle } from '../requests';
import { requireUpdater, type Updater } from './updater';

export function setupUpdateHandlers(updater?: Updater): void {
  handle('check-for-updates', () => requireUpdater(updater).checkForUser());
  handle('download-update', async () => {
    await requireUpdater(updater).download();
    return true;
  });
  handle('restart-and-install', () => requireUpdater(updater).quitAndInstall());
}
