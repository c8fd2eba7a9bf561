import { desktopShell, type ShellWindow } from '../../platform/desktop-shell';
import { sendToMainWindow } from './main-window';
import { handle } from './requests';

/** The page has work of its user that would be lost with it. */
let hasUnsavedWork = false;

export function setupCloseQuestion(): void {
  handle('window:has-unsaved-work', (_request, isThere) => {
    hasUnsavedWork = isThere;
  });
  handle('window:quit', () => {
    hasUnsavedWork = false;
    desktopShell().process.quit();
  });
}

/** Lets the page ask its user before the window closes. Whoever insists while a page does not answer gets it closed. */
export function askBeforeClose(window: ShellWindow): void {
  const forget = () => {
    hasUnsavedWork = false;
  };
  window.on('navigate', forget);
  window.on('page-gone', forget);
  window.on('close', ({ refuse }) => {
    const { isQuitting } = desktopShell().process;
    if (!hasUnsavedWork || !sendToMainWindow('window:close-asked', { isQuitting })) return;
    refuse();
    forget();
  });
}
