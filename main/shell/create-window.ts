import { existsSync } from 'node:fs';
import { desktopShell, type ShellWindow } from '../../platform/desktop-shell';
import { builtFile } from '../built-file';
import { logger } from '../logger';
import { askBeforeClose } from './close-question';
import { registerMainWindow } from './main-window';
import { recoverPage } from './page-crash';
import { WindowStateManager } from './window-state';

/**
 * Opens the main window on the splash page, so that the user sees it while the rest comes up. The application's own
 * page follows once everybody who answers its requests is there.
 */
export async function createWindow(): Promise<ShellWindow> {
  logger.startup('🪟 [WINDOW] Starting window creation process...');
  const startHidden = !desktopShell().process.isPackaged && Boolean(process.env.HARBENLOW_START_HIDDEN);
  const window = await new WindowStateManager().createWindow({
    title: 'Harbenlow',
    show: !startHidden,
    firstPage: splashPage(),
  });
  registerMainWindow(window);
  window.on('closed', () => {
    logger.startup('🪟 [WINDOW] Main window closed');
    registerMainWindow(undefined);
    // On macOS too: the window is a browser's, and without it there is no icon to come back by.
    desktopShell().process.quit();
  });
  recoverPage(window);
  askBeforeClose(window);
  logger.startup('🪟 [WINDOW] Window creation process completed successfully');
  return window;
}

function splashPage(): string | undefined {
  const path = builtFile('assets/splash.html');
  if (existsSync(path)) return path;
  logger.error(`🪟 [WINDOW] Splash screen not found at: ${path} - user may see white flash`);
  return undefined;
}
