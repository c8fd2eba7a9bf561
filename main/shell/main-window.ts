import type { EventArguments, EventName } from '../../common/contract';
import { desktopShell, type ShellWindow } from '../../platform/desktop-shell';
import { logger } from '../logger';

/** Nobody works in a window of this size. */
const HELPER_SIZE = 64;

let registered: ShellWindow | undefined;

export function registerMainWindow(window: ShellWindow | undefined): void {
  registered = window;
}

/** The application's window: the registered one while it lives, else the largest that is open. */
export function getMainWindow(): ShellWindow | undefined {
  if (registered && !registered.isDestroyed) return registered;
  const area = ({ bounds }: ShellWindow) => bounds.width * bounds.height;
  return desktopShell()
    .windows.all()
    .filter(({ isDestroyed, bounds }) => !isDestroyed && bounds.width > HELPER_SIZE && bounds.height > HELPER_SIZE)
    .sort((one, other) => area(other) - area(one) || Number(other.isVisible) - Number(one.isVisible))[0];
}

/** Sends an event to the application's window. False when there is none, or when it did not go out. */
export function sendToMainWindow<Name extends EventName>(channel: Name, ...payload: EventArguments<Name>): boolean {
  const window = getMainWindow();
  if (!window) return false;
  try {
    window.send(channel, ...payload);
    return true;
  } catch (error) {
    logger.debug(`[mainWindow] sendToMainWindow('${channel}') failed:`, error);
    return false;
  }
}

/** Does something with the application's window, if there is one. A failure is logged and goes no further. */
export async function withMainWindow(callback: (window: ShellWindow) => void | Promise<void>): Promise<void> {
  const window = getMainWindow();
  if (!window) return;
  try {
    await callback(window);
  } catch (error) {
    logger.debug('[mainWindow] withMainWindow callback failed:', error);
  }
}

export function bringMainWindowForward(): Promise<void> {
  return withMainWindow(async (window) => {
    if (window.isMinimized) await window.restore();
    await window.focus();
  });
}
