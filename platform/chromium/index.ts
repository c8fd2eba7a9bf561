import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { DesktopShell, MenuItem, ShellDialogs, ShellWindows, WindowOptions } from '../desktop-shell';
import type { PageHost } from '../page-host';
import { ChromiumDesktop } from './desktop';
import { ChromiumDisplays } from './displays';
import { ChromiumMessages } from './messages';
import { ChromiumProcess, type ProcessOptions } from './shell-process';
import { ChromiumWindow } from './window';

export interface ChromiumShellOptions extends ProcessOptions {
  /** The server behind the window's pages. It listens already, because the browser must know its port. */
  pages: PageHost;
  /** The script that opens the bridge in the window's page. */
  bridgeScript: string;
}

/** The desktop as an installed browser gives it. */
export function createChromiumShell(options: ChromiumShellOptions): DesktopShell {
  return new ChromiumShell(options);
}

class ChromiumShell implements DesktopShell {
  readonly #open: ChromiumWindow[] = [];
  readonly process: ChromiumProcess;
  readonly messages = new ChromiumMessages();
  readonly desktop = new ChromiumDesktop() as DesktopShell['desktop'];
  readonly dialogs = {} as ShellDialogs;
  readonly displays = new ChromiumDisplays(() => join(this.process.userDataFolder, 'displays.json'));
  readonly windows: ShellWindows = {
    create: (options) => this.#createWindow(options),
    all: () => [...this.#open],
  };

  constructor(private readonly options: ChromiumShellOptions) {
    this.process = new ChromiumProcess(options, this.windows.all);
    options.pages.acceptSockets('bridge', (socket, id) => {
      const window = this.#open.find((candidate) => candidate.id === Number(id));
      if (!window) return socket.close();
      window.connect(socket);
      this.messages.serve(window, socket);
    });
  }

  setApplicationMenu(_menu: MenuItem[]): void {}

  async #createWindow(options: WindowOptions): Promise<ChromiumWindow> {
    const { isPackaged, userDataFolder } = this.process;
    const port = process.env.HARBENLOW_WINDOW_PORT;
    const window = new ChromiumWindow(options, {
      pages: this.options.pages,
      profileFolder: join(userDataFolder, 'browser'),
      bridgeScript: readFileSync(this.options.bridgeScript, 'utf8'),
      switches: port && !isPackaged ? [`--remote-debugging-port=${port}`, '--remote-debugging-address=127.0.0.1'] : [],
      openExternal: (url) => this.desktop.openExternal(url),
    });
    this.#open.push(window);
    window.on('closed', () => {
      this.#open.splice(this.#open.indexOf(window), 1);
      if (this.#open.length === 0) this.process.windowsClosed();
    });
    await window.open();
    await this.displays.refresh(window.page);
    window.on('move', () => this.displays.refresh(window.page));
    await this.#bringIntoSight(window);
    return window;
  }

  /** The display on which the window was left may be gone. */
  async #bringIntoSight(window: ChromiumWindow): Promise<void> {
    const { width, height, ...corner } = window.bounds;
    const middle = { x: corner.x + width / 2, y: corner.y + height / 2 };
    const { workArea } = this.displays.nearest(middle);
    const isInSight = corner.x + width > workArea.x && corner.x < workArea.x + workArea.width;
    if (!isInSight) await window.setBounds({ x: workArea.x, y: workArea.y });
  }
}
