import { setTimeout as pause } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { CDPSession, Protocol } from 'puppeteer-core';
import type { Rectangle, WindowEvents } from '../desktop-shell';

type State = NonNullable<Protocol.Browser.Bounds['windowState']>;

/** The engine tells of no move; so this is how often the window's place is looked up. */
const LOOK_EVERY = 500;
/** How long a window manager may take to follow a wish. */
const PATIENCE = 1000;

/** Mirrors where the window stands and in which state, and changes both. */
export class WindowPlace {
  bounds: Rectangle;
  state: State = 'normal';
  #watch: NodeJS.Timeout | undefined;

  constructor(
    private readonly browser: CDPSession,
    private readonly targetId: string,
    bounds: Rectangle,
    private readonly emit: (event: keyof WindowEvents) => void,
  ) {
    this.bounds = bounds;
  }

  watch(): void {
    this.#watch = setInterval(() => this.refresh().catch(() => this.stop()), LOOK_EVERY);
    this.#watch.unref();
  }

  stop(): void {
    clearInterval(this.#watch);
  }

  async refresh(): Promise<void> {
    const { bounds } = await this.browser.send('Browser.getWindowForTarget', { targetId: this.targetId });
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = bounds;
    const before = { ...this.bounds, state: this.state };
    this.bounds = { x: left, y: top, width, height };
    this.state = windowState;
    if (windowState !== before.state) this.#tellState(before.state, windowState);
    if (width !== before.width || height !== before.height) this.emit('resize');
    if (left !== before.x || top !== before.y) this.emit('move');
  }

  async changeState(wanted: State): Promise<void> {
    // The engine knows no way from one of the other states to the next but through the normal one.
    if (this.state !== 'normal' && wanted !== 'normal') await this.#set({ windowState: 'normal' });
    await this.#set({ windowState: wanted });
    await this.#settle(wanted);
  }

  async changeBounds({ x, y, width, height }: Partial<Rectangle>): Promise<void> {
    if (this.state !== 'normal') await this.changeState('normal');
    await this.#set({ left: x, top: y, width, height });
    await this.refresh();
  }

  /** Window managers take their time, and some know no such state: then the window stays as it is. */
  async #settle(wanted: State): Promise<void> {
    for (const limit = Date.now() + PATIENCE; Date.now() < limit; ) {
      const before = this.bounds;
      await pause(30);
      await this.refresh();
      if (this.state === wanted && isDeepStrictEqual(before, this.bounds)) return;
    }
  }

  async #set(bounds: Protocol.Browser.Bounds): Promise<void> {
    const { windowId } = await this.browser.send('Browser.getWindowForTarget', { targetId: this.targetId });
    await this.browser.send('Browser.setWindowBounds', { windowId, bounds });
  }

  #tellState(before: State, now: State): void {
    if (before === 'maximized') this.emit('unmaximize');
    if (before === 'fullscreen') this.emit('leave-full-screen');
    if (now === 'maximized') this.emit('maximize');
    if (now === 'fullscreen') this.emit('enter-full-screen');
  }
}
