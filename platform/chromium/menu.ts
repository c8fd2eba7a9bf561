import type { MenuItem, MenuRole } from '../desktop-shell';
import type { DrawnMenuItem } from './page/protocol';
import type { ChromiumWindow } from './window';

interface StandardItem {
  label: string;
  shortcut?: string;
  /** The engine acts on the shortcut by itself. */
  isNative?: boolean;
  act(window: ChromiumWindow, quit: () => void): unknown;
}

/** The roles that are missing here belong to macOS, whose own menu bar has them. */
const STANDARD_ITEMS: Partial<Record<MenuRole, StandardItem>> = {
  quit: { label: 'Quit', shortcut: 'Ctrl+Q', act: (_window, quit) => quit() },
  close: { label: 'Close Window', shortcut: 'Ctrl+W', act: (window) => window.close() },
  undo: { label: 'Undo', shortcut: 'Ctrl+Z', isNative: true, act: edit('undo') },
  redo: { label: 'Redo', shortcut: 'Ctrl+Shift+Z', isNative: true, act: edit('redo') },
  cut: { label: 'Cut', shortcut: 'Ctrl+X', isNative: true, act: edit('cut') },
  copy: { label: 'Copy', shortcut: 'Ctrl+C', isNative: true, act: edit('copy') },
  paste: { label: 'Paste', shortcut: 'Ctrl+V', isNative: true, act: edit('paste') },
  pasteAndMatchStyle: {
    label: 'Paste and Match Style',
    shortcut: 'Ctrl+Shift+V',
    isNative: true,
    act: edit('pasteAndMatchStyle'),
  },
  delete: { label: 'Delete', act: edit('delete') },
  selectAll: { label: 'Select All', shortcut: 'Ctrl+A', isNative: true, act: edit('selectAll') },
  reload: { label: 'Reload', shortcut: 'Ctrl+R', act: (window) => window.reload() },
  forceReload: {
    label: 'Force Reload',
    shortcut: 'Ctrl+Shift+R',
    act: ({ page }) => page.send('Page.reload', { ignoreCache: true }),
  },
  toggleDevTools: { label: 'Toggle Developer Tools', shortcut: 'Ctrl+Shift+I', act: toggleDevTools },
  resetZoom: { label: 'Actual Size', shortcut: 'Ctrl+0', isNative: true, act: press('0', 48) },
  zoomIn: { label: 'Zoom In', shortcut: 'Ctrl++', isNative: true, act: press('+', 107) },
  zoomOut: { label: 'Zoom Out', shortcut: 'Ctrl+-', isNative: true, act: press('-', 109) },
  togglefullscreen: {
    label: 'Toggle Full Screen',
    shortcut: 'F11',
    act: (window) => window.setFullScreen(!window.isFullScreen),
  },
  minimize: { label: 'Minimize', shortcut: 'Ctrl+M', act: (window) => window.minimize() },
};

/** The application's menus, as the page draws them, and what each item does. */
export class ApplicationMenu {
  readonly items: DrawnMenuItem[];
  readonly #actions: ((window: ChromiumWindow) => unknown)[] = [];
  readonly #quit: () => void;

  constructor(menu: MenuItem[], quit: () => void) {
    this.#quit = quit;
    this.items = this.#draw(menu);
  }

  async choose(id: number, window: ChromiumWindow): Promise<void> {
    await this.#actions[id]?.(window);
  }

  #draw(items: MenuItem[]): DrawnMenuItem[] {
    const drawn = items.flatMap((item) => this.#drawItem(item));
    // Items that this system does not have must not leave a separating line at an end, or two in a row.
    return drawn.filter(
      ({ label }, index) => label !== undefined || (index < drawn.length - 1 && drawn[index - 1]?.label !== undefined),
    );
  }

  #drawItem(item: MenuItem): DrawnMenuItem[] {
    if (item.type === 'separator') return [{}];
    if (item.type === 'standard') return this.#drawStandard(STANDARD_ITEMS[item.role]);
    if (item.type === 'item') return [{ label: item.label, shortcut: item.shortcut, id: this.#add(item.click) }];
    const items = this.#draw(item.items);
    return items.length > 0 ? [{ label: item.label, items }] : [];
  }

  #drawStandard(item: StandardItem | undefined): DrawnMenuItem[] {
    if (!item) return [];
    const { label, shortcut, isNative, act } = item;
    const here = process.platform === 'darwin' ? shortcut?.replace('Ctrl', 'Cmd') : shortcut;
    return [{ label, shortcut: here, isNative, id: this.#add((window) => act(window, this.#quit)) }];
  }

  #add(action: (window: ChromiumWindow) => unknown): number {
    return this.#actions.push(action) - 1;
  }
}

/** An editing command to whatever has the focus. */
function edit(command: string): StandardItem['act'] {
  return ({ page }) => page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
}

/** The engine zooms only when it sees the keys. */
function press(key: string, windowsVirtualKeyCode: number): StandardItem['act'] {
  const modifiers = process.platform === 'darwin' ? 4 : 2;
  return async ({ page }) => {
    await page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, windowsVirtualKeyCode, modifiers });
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key, windowsVirtualKeyCode, modifiers });
  };
}

async function toggleDevTools({ browser, targetId }: ChromiumWindow): Promise<void> {
  const { targetInfos } = await browser.send('Target.getTargets');
  const tools = targetInfos.find(({ url }) => url.startsWith('devtools://'));
  if (tools) await browser.send('Target.closeTarget', { targetId: tools.targetId });
  else await browser.send('Target.openDevTools', { targetId });
}
