import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { desktopShell, type ShellWindow } from '../../platform/desktop-shell';
import { logger } from '../logger';
import { createWindow } from './create-window';
import { bringMainWindowForward, getMainWindow } from './main-window';
import type { PageServer } from './page-server';
import type { StartupHandshake } from './startup-handshake';

/** The application's own page, which takes the place of the splash page in each window. */
export class ApplicationPage {
  readonly #pages: PageServer;
  readonly #startup: StartupHandshake;

  constructor(pages: PageServer, startup: StartupHandshake) {
    this.#pages = pages;
    this.#startup = startup;
    // A development run takes the page from the address in `DEV_RENDERER_URL` instead.
    if (!process.env.DEV_RENDERER_URL) pages.pagesFolder = findPages();
  }

  async show(window: ShellWindow): Promise<void> {
    window.on('navigate', () => this.#startup.pageLoads());
    await window.load(this.#pages.pageOrigin);
  }

  /** At a second start, the user wants to see the window again. */
  reopenWhenAsked(): void {
    const reopen = async () => {
      try {
        if (getMainWindow()) await bringMainWindowForward();
        else await this.show(await createWindow());
      } catch (error) {
        logger.error('Failed to create window on activate:', error);
      }
    };
    desktopShell().process.onSecondInstance(reopen);
  }
}

function findPages(): string {
  const folder = join(import.meta.dirname, '..', 'build');
  if (!existsSync(join(folder, 'index.html'))) throw new Error(`Index.html not found at: ${folder}`);
  return folder;
}
