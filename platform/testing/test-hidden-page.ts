import type { HiddenPage, HiddenPageOptions } from '../desktop-shell';

/** A page that does nothing. It keeps what was sent to it, and a test answers in its place. */
export class TestHiddenPage implements HiddenPage {
  readonly sent: { channel: string; payload: unknown }[] = [];
  isOpen = true;
  readonly #options: HiddenPageOptions;

  constructor(options: HiddenPageOptions) {
    this.#options = options;
  }

  /** What the page would say. */
  say(channel: string, payload?: unknown): void {
    this.#options.onMessage(channel, payload);
  }

  send(channel: string, payload: unknown): void {
    this.sent.push({ channel, payload });
  }

  offer(): string {
    return 'http://localhost/offer';
  }

  async close(): Promise<void> {
    this.#end(false);
  }

  crash(): void {
    this.#end(true);
  }

  #end(hasCrashed: boolean): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.#options.onGone(hasCrashed);
  }
}
