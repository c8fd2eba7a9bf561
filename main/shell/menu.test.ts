/*
 * Checks the application menu as plain data. One test flattens the item tree to text and compares
 * it for two platforms. The other finds items by their English words, clicks them, and looks at
 * what reached the test shell's window and dialogs.
 */
import { expect, test } from 'vitest';
import { wordsOf } from '../../common/shell-texts';
import type { MenuItem } from '../../platform/desktop-shell';
import { installTestShell, type TestWindow } from '../../platform/testing';
import { createApplicationMenu } from './menu';

/**
 * Separators vanish and a submenu becomes one line. The shortcut `Ctrl+,` followed by the joining
 * comma gives `Settings Ctrl+,, Import Playlist: ...`.
 */
function outline(items: MenuItem[]): string[] {
  return items.flatMap((item) => {
    if (item.type === 'separator') return [];
    if (item.type === 'standard') return [item.role];
    if (item.type === 'item') return [[wordsOf(item.label), ...(item.shortcut ? [item.shortcut] : [])].join(' ')];
    return [`${wordsOf(item.label)}: ${outline(item.items).join(', ')}`];
  });
}

const IMPORT = 'Import Playlist: From Spotify..., From Apple Music...';
const VIEW = 'View: reload, forceReload, toggleDevTools, resetZoom, zoomIn, zoomOut, togglefullscreen';

// Help lists only two entries, so this holds only while no web page addresses are set for the test
// run.
test.each(['linux', 'darwin'])('the menu on %s', (platform) => {
  expect(outline(createApplicationMenu(undefined, platform))).toEqual([
    `File: Settings ${platform === 'darwin' ? 'Cmd' : 'Ctrl'}+,, ${IMPORT}, quit`,
    'Edit: undo, redo, cut, copy, paste, delete, selectAll',
    VIEW,
    'Window: minimize, close',
    'Help: Check for Updates..., About',
  ]);
});

/**
 * A label that matches nothing clicks nothing, so a misspelt one shows only in the expectations
 * that follow.
 */
function click(items: MenuItem[], label: string): void {
  for (const item of items) {
    if (item.type === 'submenu') click(item.items, label);
    if (item.type === 'item' && wordsOf(item.label) === label) item.click();
  }
}

test('items speak to the window, and a check for updates answers also where there can be none', async () => {
  const shell = installTestShell();
  const window = (await shell.windows.create({ width: 1200, height: 800 })) as TestWindow;
  const menu = createApplicationMenu(undefined, 'linux');
  click(menu, 'Settings');
  click(menu, 'From Spotify...');
  expect(window.sent).toEqual([
    { channel: 'open-settings', payload: [] },
    { channel: 'navigate', payload: ['/playlists/import-spotify'] },
  ]);
  shell.dialogs.buttons.push(0);
  click(menu, 'Check for Updates...');
  // The click does not hand back the promise of the update check, so the test has to poll for the
  // dialog.
  await expect.poll(() => shell.dialogs.shown).toHaveLength(1);
  expect(shell.dialogs.shown[0]).toMatchObject({
    type: 'info',
    message: { key: 'no-updates-here' },
  });
});
