import { desktopShell } from '../../platform/desktop-shell';
import { getMainWindow } from './main-window';
import { openExternal } from './open-external';
import { handle } from './requests';

/** The shell's own requests. They answer from the first moment, also before a user has signed in. */
export function setupShellHandlers(): void {
  handle('app:version', () => desktopShell().process.appVersion);
  handle('system:platform', () => process.platform);
  handle('system:arch', () => process.arch);
  handle('shell:openExternal', (_request, url) => openExternal(url));

  handle('window:minimize', () => getMainWindow()?.minimize());
  handle('window:maximize', () => {
    const window = getMainWindow();
    return window?.isMaximized ? window.restore() : window?.maximize();
  });
  handle('window:close', () => getMainWindow()?.close());
  handle('window:isMaximized', () => getMainWindow()?.isMaximized);
}
