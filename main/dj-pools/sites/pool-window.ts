import { setTimeout as pause } from 'node:timers/promises';
import type { DjPoolEvents, PanelBounds } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';
import { desktopShell, type ShellWindow } from '../../../platform/desktop-shell';
import { inTurn } from '../../files/turns';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { getMainWindow, sendToMainWindow } from '../../shell/main-window';
import { narrowWindow, splitScreen, widenWindow } from '../../shell/side-strip';
import type { PoolSession } from './pool-session';

const POOL_PANEL_WIDTH = 380;
const RESIZE_DEBOUNCE_MS = 50;
/** A site that closes at once must not get its room after that. */
const OWN_WINDOW = 'place of our own window';

type Size = Pick<PanelBounds, 'width' | 'height'>;

/** Yields the page's size as soon as it is another one. */
const nextSize = ({ width, height }: Size) => `new Promise((resolve) => {
  const look = () => {
    // Nobody in the page listens before it has drawn itself.
    if (!document.querySelector('main')) return void setTimeout(look, ${RESIZE_DEBOUNCE_MS});
    if (innerWidth === ${width} && innerHeight === ${height}) return;
    removeEventListener('resize', look);
    resolve({ width: innerWidth, height: innerHeight });
  };
  addEventListener('resize', look);
  look();
})`;

/** Shows one pool's site beside our own window, which becomes a side panel meanwhile. */
export class PoolWindow {
  #shown: PoolSession | undefined;
  /** What the window was told last. */
  #told: DjPoolEvents['dj:pools:pool-view-bounds-changed'] | undefined;
  #stopGuard = () => {};
  readonly #onClosed: (session: PoolSession) => void;

  /** `onClosed` hears of every site whose window has closed, whoever closed it. */
  constructor(onClosed: (session: PoolSession) => void) {
    this.#onClosed = onClosed;
  }

  get shownSlug(): string | undefined {
    return this.#shown?.pool.slug;
  }

  follow(session: PoolSession): void {
    session.site.on('window-closed', () => inBackground('closing a pool', () => this.#closed(session)));
  }

  /** Brings a site forward that is shown already. */
  async show(session: PoolSession): Promise<void> {
    const window = getMainWindow();
    if (!window) throw new Refusal('pool-window-missing');
    const before = this.#shown;
    this.#shown = session;
    const isReplaced = before !== session ? before?.site.hide() : undefined;
    const { strip, rest } = splitScreen(window, POOL_PANEL_WIDTH);
    const { slug, recipe } = session.pool;
    const isShown = session.site.show({ home: recipe.homepageUrl, place: rest });
    // A page that was loaded anew meanwhile may not have heard of the site.
    const hasRoom = before !== session ? this.#makeRoom(window, session, strip) : this.repeat();
    try {
      await Promise.all([isShown, isReplaced, hasRoom]);
    } catch (error) {
      logger.error(`[dj-pools] PoolSessionManager: failed to load homepage for pool=${slug}`, error);
      throw error;
    }
  }

  async #makeRoom(window: ShellWindow, session: PoolSession, strip: PanelBounds): Promise<void> {
    this.#stopGuard();
    this.#stopGuard = window.on('close', ({ refuse }) => this.#guardClose(refuse));
    await inTurn(OWN_WINDOW, () => narrowWindow(window, strip));
    inBackground('measuring the side panel', () => this.#followSize(window, session));
  }

  /** The panel fills the whole page, which only knows its size itself: around it is a frame of the system's. */
  async #followSize(window: ShellWindow, session: PoolSession): Promise<void> {
    let size: Size | undefined = { width: 0, height: 0 };
    while (this.#shown === session && !window.isDestroyed) {
      // A page that is loaded anew has to be told as well.
      size = (await window.runScript(nextSize(size)).catch(() => ({ width: 0, height: 0 }))) as Size | undefined;
      if (!size) return;
      if (this.#shown === session && size.width > 0)
        this.#tell({ slug: session.pool.slug, panelBounds: { x: 0, y: 0, ...size } });
      await pause(RESIZE_DEBOUNCE_MS);
    }
  }

  /** Who closes the strip beside a site wants to be rid of the site. */
  #guardClose(refuse: () => void): void {
    const session = this.#shown;
    if (!session || desktopShell().process.isQuitting) return;
    refuse();
    const { slug } = session.pool;
    logger.startup(
      `🪟 [WINDOW] Close intercepted while pool view (${slug}) was showing — closed the website, kept the app open`,
    );
    inBackground(`closing ${slug}`, () => session.site.hide());
  }

  async #closed(session: PoolSession): Promise<void> {
    if (this.#shown === session) {
      this.#shown = undefined;
      this.#stopGuard();
      this.#tell({ slug: session.pool.slug, panelBounds: null });
      const window = getMainWindow();
      if (window) await inTurn(OWN_WINDOW, () => widenWindow(window));
    }
    this.#onClosed(session);
  }

  /** The window looks at the accounts again each time. */
  repeat(): void {
    if (this.#told) this.#tell(this.#told);
  }

  #tell(event: DjPoolEvents['dj:pools:pool-view-bounds-changed']): void {
    this.#told = event;
    sendToMainWindow('dj:pools:pool-view-bounds-changed', event);
  }
}
