/*
 * Connects the window's requests to the platform, the main window, the crash reports and the
 * start-up. All of them are registered with `handle`, which has no sign-in check, because
 * `renderer:ready` is itself what opens the gate for the others. The main window is looked up anew
 * at each request, and without one the window requests do nothing.
 */
import type { SignedInUser } from '../../common/shell';
import { desktopShell } from '../../platform/desktop-shell';
import { addBreadcrumb } from '../diagnostics/breadcrumbs';
import { setCrashReporterUser } from '../diagnostics/identity';
import { setupCloseQuestion } from './close-question';
import { getMainWindow } from './main-window';
import { openExternal } from './open-external';
import { handle } from './requests';
import type { StartupHandshake } from './startup-handshake';

/** The shell's own requests. They answer from the first moment, also before a user has signed in. */
export function setupShellHandlers(startup: StartupHandshake): void {
  handle('app:version', () => desktopShell().process.appVersion);
  handle('system:platform', () => process.platform);
  handle('system:arch', () => process.arch);
  handle('shell:openExternal', (_request, url) => openExternal(url));

  handle('renderer:ready', (_request, user) => {
    // The user is set before `signIn`, which at once runs the tasks that waited for a user, so a
    // failure in one of them is already reported under the right id.
    reportUser('renderer-authenticated', user);
    startup.signIn();
    return { success: true as const };
  });
  handle('ipc:crash-reporter:set-user', (_request, user) => {
    reportUser('crash-reporter-user-updated', user);
    return { success: true as const };
  });

  handle('window:minimize', () => getMainWindow()?.minimize());
  handle('window:maximize', () => {
    const window = getMainWindow();
    // One request serves both ways: a maximized window goes back to its former size.
    return window?.isMaximized ? window.restore() : window?.maximize();
  });
  handle('window:close', () => getMainWindow()?.close());
  handle('window:isMaximized', () => getMainWindow()?.isMaximized);
  setupCloseQuestion();
}

/** From now on reports of failures name this user, or nobody. */
function reportUser(event: string, user?: SignedInUser): void {
  // An empty id counts as no user, so the breadcrumb then says 'anonymous'.
  const appUserId = user?.appUserId || undefined;
  setCrashReporterUser(appUserId);
  addBreadcrumb('auth', event, { appUserId: appUserId ?? 'anonymous' });
}
