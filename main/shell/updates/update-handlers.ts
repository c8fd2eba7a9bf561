import { handle } from '../requests';
import type { Updater } from './updater';

export function setupUpdateHandlers(updater?: Updater): void {
  const configured = () => {
    if (!updater) throw new Error('This build has no update feed.');
    return updater;
  };
  handle('check-for-updates', () => configured().checkForUser());
  handle('download-update', async () => {
    await configured().download();
    return true;
  });
  handle('restart-and-install', () => configured().quitAndInstall());
}
