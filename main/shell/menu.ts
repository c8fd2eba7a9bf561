import { desktopShell, type MenuItem, type MenuRole, type MessageBox } from '../../platform/desktop-shell';
import { logger } from '../logger';
import { sendToMainWindow, withMainWindow } from './main-window';
import { openExternal } from './open-external';
import type { Updater } from './updates/updater';

const SEPARATOR: MenuItem = { type: 'separator' };

export function setupApplicationMenu(updater?: Updater): void {
  desktopShell().setApplicationMenu(createApplicationMenu(updater));
  logger.info('Application menu configured');
}

export function createApplicationMenu(updater?: Updater, platform: string = process.platform): MenuItem[] {
  const isMac = platform === 'darwin';
  const settings = (label: string, shortcut: string) => item(label, () => sendToMainWindow('open-settings'), shortcut);
  const updates = item('Check for Updates...', () => checkForUpdates(updater));

  const application = submenu(
    'Harbenlow',
    [
      ...standard('about'),
      SEPARATOR,
      updates,
      SEPARATOR,
      settings('Preferences...', 'Cmd+,'),
      SEPARATOR,
      ...standard('services'),
      SEPARATOR,
      ...standard('hide', 'hideOthers', 'unhide'),
      SEPARATOR,
      ...standard('quit'),
    ],
    'app',
  );
  const importPlaylist = submenu('Import Playlist', [
    item('From Spotify...', () => sendToMainWindow('navigate', '/playlists/import-spotify')),
    item('From Apple Music...', () => sendToMainWindow('navigate', '/playlists/import-apple')),
  ]);
  const file = submenu('File', [
    ...(isMac ? [] : [settings('Settings', 'Ctrl+,'), SEPARATOR]),
    importPlaylist,
    SEPARATOR,
    ...standard(isMac ? 'close' : 'quit'),
  ]);
  const edit = submenu('Edit', [
    ...standard('undo', 'redo'),
    SEPARATOR,
    ...standard('cut', 'copy', 'paste'),
    ...(isMac
      ? [
          ...standard('pasteAndMatchStyle', 'delete', 'selectAll'),
          SEPARATOR,
          submenu('Speech', standard('startSpeaking', 'stopSpeaking')),
        ]
      : [...standard('delete'), SEPARATOR, ...standard('selectAll')]),
  ]);
  const view = submenu('View', [
    ...standard('reload', 'forceReload', 'toggleDevTools'),
    SEPARATOR,
    ...standard('resetZoom', 'zoomIn', 'zoomOut'),
    SEPARATOR,
    ...standard('togglefullscreen'),
  ]);
  const window = submenu('Window', [
    ...standard('minimize'),
    ...(isMac ? [SEPARATOR, ...standard('front'), SEPARATOR, ...standard('windowList')] : standard('close')),
  ]);
  const help = submenu(
    'Help',
    [
      ...webPage('Learn More', import.meta.env.VITE_WEBSITE_URL),
      ...webPage('Documentation', import.meta.env.VITE_DOCUMENTATION_URL),
      SEPARATOR,
      ...(isMac ? [] : [updates, SEPARATOR, item('About', showAboutBox)]),
      ...webPage('Report Issue', import.meta.env.VITE_ISSUE_TRACKER_URL),
    ],
    'help',
  );
  return [...(isMac ? [application] : []), file, edit, view, window, help];
}

function item(label: string, click: () => void, shortcut?: string): MenuItem {
  return { type: 'item', label, shortcut, click };
}

function standard(...roles: MenuRole[]): MenuItem[] {
  return roles.map((role) => ({ type: 'standard', role }));
}

function submenu(label: string, items: MenuItem[], role?: 'app' | 'help'): MenuItem {
  return { type: 'submenu', label, role, items };
}

/** A page of the maker, when this build knows its address. */
function webPage(label: string, url?: string): MenuItem[] {
  return url ? [item(label, () => openExternal(url))] : [];
}

async function checkForUpdates(updater?: Updater): Promise<void> {
  logger.info('User initiated update check from menu');
  if (!updater) {
    const message = 'This copy of Harbenlow does not update itself.';
    await showMessage({ type: 'info', title: 'Check for Updates', message });
    return;
  }
  try {
    await updater.check();
  } catch (error) {
    logger.error('Error checking for updates:', error);
    await showMessage({
      type: 'error',
      title: 'Update Check Failed',
      message: 'Unable to check for updates.',
      detail: error instanceof Error && error.message ? error.message : 'An unknown error occurred',
    });
  }
}

function showAboutBox(): Promise<void> {
  const { appVersion, engineName, engineVersion } = desktopShell().process;
  return showMessage({
    type: 'info',
    title: 'About Harbenlow',
    message: 'Harbenlow',
    detail: `Version: ${appVersion}\n${engineName}: ${engineVersion}\nNode.js: ${process.versions.node}`,
  });
}

function showMessage(box: MessageBox): Promise<void> {
  return withMainWindow(async (window) => {
    await desktopShell().dialogs.showMessage(box, window);
  });
}
