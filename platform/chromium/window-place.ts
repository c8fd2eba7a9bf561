import { setTimeout as pause } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Connection, Protocol } from 'puppeteer-core';
import type { Rectangle, ShellDisplays, WindowEvents } from '../desktop-shell';

type State = NonNullable<Protocol.Browser.Bounds['windowState']>;

/** The engine tells of no move; so this is how often the window's place is looked up. */
const LOOK_INTERVAL_MS = 500;
/** How long a window manager may take to follow a wish. */
const PATIENCE_MS = 300;

interface WindowPlaceOptions {
  browser: Connection;
  targetId: string;
  bounds: Rectangle;
  displays: ShellDisplays;
  emit(event: keyof WindowEvents): void;
}

/** Mirrors where the window stands and in which state, and changes both. */
export class WindowPlace {
  bounds: Rectangle;
  #state: State = 'normal';
  /** The bounds to restore after the window was made to fill the display, where no window manager can maximise it. */
  #before: Rectangle | undefined;
  #watch: NodeJS.Timeout | undefined;
  readonly #options: WindowPlaceOptions;

  constructor(options: WindowPlaceOptions) {
    this.#options = options;
    this.bounds = options.bounds;
  }

  get state(): State {
    return this.#before && this.#state === 'normal' ? 'maximized' : this.#state;
  }

  watch(): void {
    this.#watch = setInterval(() => this.refresh().catch(() => this.stop()), LOOK_INTERVAL_MS);
    this.#watch.unref();
  }

  stop(): void {
    clearInterval(this.#watch);
  }

  async refresh(): Promise<void> {
    const { browser, targetId } = this.#options;
    const { bounds } = await browser.send('Browser.getWindowForTarget', { targetId });
    const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = bounds;
    this.#mirror({ x: left, y: top, width, height }, windowState);
  }

  async changeState(wanted: State): Promise<void> {
    if (wanted === this.state) return;
    // The engine changes from one of the other states to another only by way of the normal one.
    if (this.state !== 'normal') await this.#backToNormal();
    if (wanted === 'normal') return;
    await this.#set({ windowState: wanted });
    const isFollowed = await this.#settle(wanted);
    if (!isFollowed && wanted === 'maximized') await this.#fillDisplay();
  }

  async changeBounds({ x, y, width, height }: Partial<Rectangle>): Promise<void> {
    if (this.state !== 'normal') await this.#backToNormal();
    await this.#set({ left: x, top: y, width, height });
    await this.refresh();
  }

  async #backToNormal(): Promise<void> {
    const before = this.#before;
    this.#before = undefined;
    if (before) {
      await this.#set({ left: before.x, top: before.y, width: before.width, height: before.height });
      this.#options.emit('unmaximize');
      await this.refresh();
    } else {
      await this.#set({ windowState: 'normal' });
      await this.#settle('normal');
    }
  }

  /** A virtual display has no window manager that could maximise a window. */
  async #fillDisplay(): Promise<void> {
    const { x, y, width, height } = this.#options.displays.nearest(this.bounds).workArea;
    this.#before = this.bounds;
    await this.#set({ left: x, top: y, width, height });
    this.#options.emit('maximize');
    await this.refresh();
  }

  /** Whether the window has come to rest in the state in time. */
  async #settle(wanted: State): Promise<boolean> {
    for (const limit = Date.now() + PATIENCE_MS; Date.now() < limit; ) {
      const before = this.bounds;
      await pause(30);
      await this.refresh();
      if (this.#state === wanted && isDeepStrictEqual(before, this.bounds)) return true;
    }
    return false;
  }

  async #set(bounds: Protocol.Browser.Bounds): Promise<void> {
    const { browser, targetId } = this.#options;
    const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId });
    await browser.send('Browser.setWindowBounds', { windowId, bounds });
  }

  #mirror(bounds: Rectangle, state: State): void {
    const { emit } = this.#options;
    const { bounds: old, state: oldState } = this;
    this.bounds = bounds;
    this.#state = state;
    if (oldState === 'maximized' && this.state !== 'maximized') emit('unmaximize');
    if (oldState === 'fullscreen' && state !== 'fullscreen') emit('leave-full-screen');
    if (oldState !== 'maximized' && state === 'maximized') emit('maximize');
    if (oldState !== 'fullscreen' && state === 'fullscreen') emit('enter-full-screen');
    if (bounds.width !== old.width || bounds.height !== old.height) emit('resize');
    if (bounds.x !== old.x || bounds.y !== old.y) emit('move');
  }
}
