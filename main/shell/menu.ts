/*
 * Builds the application menu as a tree of plain data and hands it to the shell. Standard entries
 * carry only a role, while the application's own carry a callback that sends the main window a
 * message, opens a web page or shows a message box. Labels are text keys, not words, so the words
 * are looked up elsewhere.
 */
import type { ShellTextKey } from '../../common/shell-texts';
import { desktopShell, type MenuItem, type MenuRole, type MessageBox } from '../../platform/desktop-shell';
import { logger } from '../logger';
import { sendToMainWindow, withMainWindow } from './main-window';
import { openExternal } from './open-external';
import type { Updater } from './updates/updater';

/**
 * One object stands in many places of the tree, so it must not be changed after it is built.
 */
const SEPARATOR: MenuItem = { type: 'separator' };

/**
 * Without an updater the menu keeps its update entry, which then answers that there are no updates
 * here.
 */
export function setupApplicationMenu(updater?: Updater): void {
  desktopShell().setApplicationMenu(createApplicationMenu(updater));
  logger.info('Application menu configured');
}

/** The window draws the menus on every system: the bar at the top of a Mac's display is the browser's. */
export function createApplicationMenu(updater?: Updater, platform: string = process.platform): MenuItem[] {
  const settings = item(
    'settings',
    () => sendToMainWindow('open-settings'),
    platform === 'darwin' ? 'Cmd+,' : 'Ctrl+,',
  );
  const importPlaylist = submenu('import-playlist', [
    item('from-spotify', () => sendToMainWindow('navigate', '/playlists/import-spotify')),
    item('from-apple-music', () => sendToMainWindow('navigate', '/playlists/import-apple')),
  ]);
  const file = submenu('file', [settings, SEPARATOR, importPlaylist, SEPARATOR, ...standard('quit')]);
  const edit = submenu('edit', [
    ...standard('undo', 'redo'),
    SEPARATOR,
    ...standard('cut', 'copy', 'paste', 'delete'),
    SEPARATOR,
    ...standard('selectAll'),
  ]);
  const view = submenu('view', [
    ...standard('reload', 'forceReload', 'toggleDevTools'),
    SEPARATOR,
    ...standard('resetZoom', 'zoomIn', 'zoomOut'),
    SEPARATOR,
    ...standard('togglefullscreen'),
  ]);
  const window = submenu('window', standard('minimize', 'close'));
  // Vite fills in these addresses when it builds, so the environment of a finished application
  // does not change which pages are listed.
  const help = submenu('help', [
    ...webPage('learn-more', import.meta.env.VITE_WEBSITE_URL),
    ...webPage('documentation', import.meta.env.VITE_DOCUMENTATION_URL),
    SEPARATOR,
    item('check-for-updates', () => checkForUpdates(updater)),
    SEPARATOR,
    item('about', showAboutBox),
    ...webPage('report-issue', import.meta.env.VITE_ISSUE_TRACKER_URL),
  ]);
  return [file, edit, view, window, help];
}

function item(text: ShellTextKey, click: () => void, shortcut?: string): MenuItem {
  return { type: 'item', label: { key: text }, shortcut, click };
}

/**
 * Returns a list even for a single role, so that callers can spread it between separators.
 */
function standard(...roles: MenuRole[]): MenuItem[] {
  return roles.map((role) => ({ type: 'standard', role }));
}

function submenu(text: ShellTextKey, items: MenuItem[]): MenuItem {
  return { type: 'submenu', label: { key: text }, items };
}

/** A page of the maker, when this build knows its address. */
function webPage(text: ShellTextKey, url?: string): MenuItem[] {
  // A list of one or none lets the caller spread it, and an entry without an address leaves no
  // gap.
  return url ? [item(text, () => openExternal(url))] : [];
}

/**
 * The menu does not wait for this promise. A failed check is therefore caught here, as otherwise
 * it would end up with the process's handler for unhandled rejections.
 */
async function checkForUpdates(updater?: Updater): Promise<void> {
  logger.info('User initiated update check from menu');
  if (!updater) {
    await showMessage({ type: 'info', title: { key: 'updates' }, message: { key: 'no-updates-here' } });
    return;
  }
  try {
    // The `await` keeps a rejection inside the `try`. After a check that succeeds, nothing is
    // shown from here.
    await updater.check();
  } catch (error) {
    logger.error('Error checking for updates:', error);
    await showMessage({
      type: 'error',
      title: { key: 'update-check-failed' },
      message: { key: 'no-update-check' },
      detail: error instanceof Error && error.message ? error.message : 'An unknown error occurred',
    });
  }
}

/**
 * The message is literal text where the title is a key, as the name is the same in each language.
 */
function showAboutBox(): Promise<void> {
  const { appVersion, engineName, engineVersion } = desktopShell().process;
  return showMessage({
    type: 'info',
    title: { key: 'about-application' },
    message: 'Harbenlow',
    detail: `Version: ${appVersion}\n${engineName}: ${engineVersion}\nNode.js: ${process.versions.node}`,
  });
}

/**
 * The dialog's result is dropped, so callers cannot learn which button was pressed.
 */
function showMessage(box: MessageBox): Promise<void> {
  return withMainWindow(async (window) => {
    await desktopShell().dialogs.showMessage(box, window);
  });
}
