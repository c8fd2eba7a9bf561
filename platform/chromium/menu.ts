/*
 * Turns the description of the application's menu into plain data that a page can draw, while the
 * functions behind the items stay here. An item that can be chosen carries the index of its
 * function as its id. When a page reports a choice, `choose` looks the index up and runs the
 * function with the window that the choice came from. Standard items take their text, shortcut and
 * action from one table, and those for editing and zoom work by sending key events to the page.
 */
import type { ShellTextKey } from '../../common/shell-texts';
import type { MenuItem, MenuRole } from '../desktop-shell';
import type { DrawnMenuItem } from './page/protocol';
import type { ChromiumWindow } from './window';

interface StandardItem {
  text: ShellTextKey;
  shortcut?: string;
  /** The engine acts on the shortcut by itself. */
  isNative?: boolean;
  /**
   * Quitting concerns the whole application and not one window, so it is handed in separately.
   */
  act(window: ChromiumWindow, quit: () => void): unknown;
}

/**
 * The Record type makes the compiler ask for an entry here when a role is added. Shortcuts are
 * written with Ctrl and adapted to macOS when they are drawn.
 */
const STANDARD_ITEMS: Record<MenuRole, StandardItem> = {
  quit: { text: 'quit', shortcut: 'Ctrl+Q', act: (_window, quit) => quit() },
  close: { text: 'close', shortcut: 'Ctrl+W', act: (window) => window.close() },
  undo: { text: 'undo', shortcut: 'Ctrl+Z', isNative: true, act: edit('undo') },
  redo: { text: 'redo', shortcut: 'Ctrl+Shift+Z', isNative: true, act: edit('redo') },
  cut: { text: 'cut', shortcut: 'Ctrl+X', isNative: true, act: edit('cut') },
  copy: { text: 'copy', shortcut: 'Ctrl+C', isNative: true, act: edit('copy') },
  paste: { text: 'paste', shortcut: 'Ctrl+V', isNative: true, act: edit('paste') },
  delete: { text: 'delete', act: edit('delete') },
  selectAll: { text: 'select-all', shortcut: 'Ctrl+A', isNative: true, act: edit('selectAll') },
  reload: { text: 'reload', shortcut: 'Ctrl+R', act: (window) => window.reload() },
  forceReload: {
    text: 'force-reload',
    shortcut: 'Ctrl+Shift+R',
    act: ({ page }) => page.send('Page.reload', { ignoreCache: true }),
  },
  toggleDevTools: { text: 'toggle-developer-tools', shortcut: 'Ctrl+Shift+I', act: toggleDevTools },
  resetZoom: { text: 'actual-size', shortcut: 'Ctrl+0', isNative: true, act: press('0', 48) },
  zoomIn: { text: 'zoom-in', shortcut: 'Ctrl++', isNative: true, act: press('+', 107) },
  zoomOut: { text: 'zoom-out', shortcut: 'Ctrl+-', isNative: true, act: press('-', 109) },
  togglefullscreen: {
    text: 'toggle-full-screen',
    shortcut: 'F11',
    act: (window) => window.setFullScreen(!window.isFullScreen),
  },
  minimize: { text: 'minimize', shortcut: 'Ctrl+M', act: (window) => window.minimize() },
};

/** The application's menus, as the page draws them, and what each item does. */
export class ApplicationMenu {
  readonly items: DrawnMenuItem[];
  /**
   * Grows while the menu is drawn and is not changed afterwards, so an id stays valid as long as
   * this menu does.
   */
  readonly #actions: ((window: ChromiumWindow) => unknown)[] = [];
  readonly #quit: () => void;

  constructor(menu: MenuItem[], quit: () => void) {
    this.#quit = quit;
    this.items = this.#draw(menu);
  }

  async choose(id: number, window: ChromiumWindow): Promise<void> {
    // An id without an action does nothing. Awaiting lets a failed action reject for the caller.
    await this.#actions[id]?.(window);
  }

  #draw(items: MenuItem[]): DrawnMenuItem[] {
    // An item can yield no entry at all, as an empty submenu does, so the list is flattened before
    // the separators are judged.
    const drawn = items.flatMap((item) => this.#drawItem(item));
    // Items that this build does not have must not leave a separating line at an end, or two in a row.
    return drawn.filter(
      ({ label }, index) => label !== undefined || (index < drawn.length - 1 && drawn[index - 1]?.label !== undefined),
    );
  }

  #drawItem(item: MenuItem): DrawnMenuItem[] {
    if (item.type === 'separator') return [{}];
    if (item.type === 'standard') return this.#drawStandard(STANDARD_ITEMS[item.role]);
    if (item.type === 'item') return [{ label: item.label, shortcut: item.shortcut, id: this.#add(item.click) }];
    // The submenu is drawn first, because only then is it known whether anything is left in it. An
    // empty one is dropped together with its label.
    const items = this.#draw(item.items);
    return items.length > 0 ? [{ label: item.label, items }] : [];
  }

  #drawStandard(item: StandardItem): DrawnMenuItem[] {
    const { text, shortcut, isNative, act } = item;
    // `Ctrl+Shift+Z` becomes `Cmd+Shift+Z` on macOS, while `F11` stays as it is.
    const here = process.platform === 'darwin' ? shortcut?.replace('Ctrl', 'Cmd') : shortcut;
    return [{ label: { key: text }, shortcut: here, isNative, id: this.#add((window) => act(window, this.#quit)) }];
  }

  #add(action: (window: ChromiumWindow) => unknown): number {
    // `push` returns the new length, so the first action gets the id 0.
    return this.#actions.push(action) - 1;
  }
}

/** An editing command to whatever has the focus. */
function edit(command: string): StandardItem['act'] {
  // The event names an editing command in place of a key, so it does not depend on the platform's
  // shortcuts.
  return ({ page }) => page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
}

/** The engine zooms only when it sees the keys. */
function press(key: string, windowsVirtualKeyCode: number): StandardItem['act'] {
  // In the DevTools protocol 4 stands for the Command key and 2 for Ctrl.
  const modifiers = process.platform === 'darwin' ? 4 : 2;
  return async ({ page }) => {
    await page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, windowsVirtualKeyCode, modifiers });
    // Without the release the page would see a key that stays down.
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key, windowsVirtualKeyCode, modifiers });
  };
}

async function toggleDevTools({ browser, targetId }: ChromiumWindow): Promise<void> {
  // Asks the browser instead of remembering a state, so tools that the user has closed by hand
  // open again at the first choice.
  const { targetInfos } = await browser.send('Target.getTargets');
  const tools = targetInfos.find(({ url }) => url.startsWith('devtools://'));
  if (tools) await browser.send('Target.closeTarget', { targetId: tools.targetId });
  else await browser.send('Target.openDevTools', { targetId });
}
