/*
 * Plays a window by keeping its state in plain fields and its events in an emitter. Methods change
 * the fields first and emit afterwards, so a listener reads the new state. `emit` called by a test
 * only runs the listeners and leaves the fields alone. Closing goes from `close`, which listeners
 * may refuse, to `destroy`, which asks nobody; after that `send` fails.
 */
import { EventEmitter } from 'node:events';
import type { EventName } from '../../common/contract';
import { encode, revive } from '../../common/wire-format';
import type { Rectangle, ShellWindow, Unsubscribe, WindowEvents, WindowOptions } from '../desktop-shell';

/**
 * Shared by all windows of this module, so that no two have the same id. The first gets 1.
 */
let count = 0;

/** A window that shows nothing. It keeps what was sent to its page, and a test makes its events happen with `emit`. */
export class TestWindow implements ShellWindow {
  readonly id = ++count;
  /** Every event that its page received, oldest first. */
  readonly sent: { channel: string; payload: unknown[] }[] = [];
  /** Every script that ran in its page, and what the next ones yield. */
  readonly scripts: string[] = [];
  readonly scriptAnswers: unknown[] = [];
  readonly title: string;
  url = '';
  isDestroyed = false;
  isVisible: boolean;
  isFocused = false;
  isMinimized = false;
  isMaximized = false;
  isFullScreen = false;
  bounds: Rectangle;
  readonly #events = new EventEmitter();

  constructor(readonly options: WindowOptions = { width: 1200, height: 800 }) {
    this.title = options.title ?? 'Harbenlow';
    this.isVisible = options.show ?? true;
    this.bounds = { x: options.x ?? 0, y: options.y ?? 0, width: options.width, height: options.height };
  }

  on<Name extends keyof WindowEvents>(event: Name, listener: (...details: WindowEvents[Name]) => void): Unsubscribe {
    this.#events.on(event, listener);
    return () => this.#events.off(event, listener);
  }

  once<Name extends keyof WindowEvents>(event: Name, listener: (...details: WindowEvents[Name]) => void): Unsubscribe {
    this.#events.once(event, listener);
    // `off` finds the listener although `once` wraps it, so this also works before the event has
    // come.
    return () => this.#events.off(event, listener);
  }

  emit<Name extends keyof WindowEvents>(event: Name, ...details: WindowEvents[Name]): void {
    this.#events.emit(event, ...details);
  }

  /** The payloads of one event, oldest first. */
  payloads(channel: EventName): unknown[] {
    // Only the first argument of each event: after `send(channel, 1, 2)` this yields 1.
    return this.sent.filter((event) => event.channel === channel).map(({ payload }) => payload[0]);
  }

  send(channel: string, ...payload: unknown[]): void {
    if (this.isDestroyed) throw new Error('The window is closed.');
    // Kept as it stands at this moment: what the sender changes in its object later does not show
    // in `sent`.
    const { json, marks } = encode(payload);
    this.sent.push({ channel, payload: revive(JSON.parse(json), marks) as unknown[] });
  }

  async load(url: string): Promise<void> {
    this.url = url;
    this.emit('navigate', url);
    this.emit('ready-to-show');
  }

  async reload(): Promise<void> {
    // No `ready-to-show` here, unlike in `load`.
    this.emit('navigate', this.url);
  }

  async show(): Promise<void> {
    this.isVisible = true;
  }

  async focus(): Promise<void> {
    this.isFocused = true;
  }

  async minimize(): Promise<void> {
    this.isMinimized = true;
  }

  async maximize(): Promise<void> {
    this.isMaximized = true;
    this.emit('maximize');
  }

  async restore(): Promise<void> {
    // Remembered before the flags are cleared, since they decide which events follow. A window
    // that was only minimized emits none.
    const { isMaximized, isFullScreen } = this;
    this.isMinimized = this.isMaximized = this.isFullScreen = false;
    if (isMaximized) this.emit('unmaximize');
    if (isFullScreen) this.emit('leave-full-screen');
  }

  async setFullScreen(fullScreen: boolean): Promise<void> {
    this.isFullScreen = fullScreen;
    this.emit(fullScreen ? 'enter-full-screen' : 'leave-full-screen');
  }

  async setBounds(bounds: Partial<Rectangle>): Promise<void> {
    // Sides that are not given stay: `{ width: 900 }` on a new default window keeps x 0, y 0 and
    // height 800. Both events follow, whichever side changed.
    this.bounds = { ...this.bounds, ...bounds };
    this.emit('resize');
    this.emit('move');
  }

  async close(): Promise<void> {
    let refused = false;
    // Listeners run before `emit` returns, so a refusal counts only when it is made at once, not
    // after an await.
    this.emit('close', { refuse: () => (refused = true) });
    if (!refused) await this.destroy();
  }

  async destroy(): Promise<void> {
    // Keeps `closed` to one event, which the shell's list of open windows relies on.
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    this.emit('closed');
  }

  async capturePage(): Promise<{ png: Uint8Array; width: number; height: number }> {
    return { png: new Uint8Array(), width: this.bounds.width, height: this.bounds.height };
  }

  async runScript(code: string): Promise<unknown> {
    this.scripts.push(code);
    // Undefined once the answers are used up.
    return this.scriptAnswers.shift();
  }
}
