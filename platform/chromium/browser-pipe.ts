import type { Readable, Writable } from 'node:stream';
import type { ConnectionTransport } from 'puppeteer-core';

/** Nothing that we ask for is nearly as long, but a page decides itself what it answers. */
const LONGEST_MESSAGE = 100_000_000;

/** Carries the messages of the DevTools protocol through two pipes of the browser. A zero byte ends each of them. */
export class BrowserPipe implements ConnectionTransport {
  onmessage?: (message: string) => void;
  onclose?: () => void;
  /** The message that is still coming in, as far as it is kept, and its length. */
  #rest: Buffer[] = [];
  #length = 0;
  readonly #toBrowser: Writable;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    fromBrowser.on('data', (data: Buffer) => this.#receive(data));
    fromBrowser.on('close', () => this.onclose?.());
    // The browser has ended; its end is told where its process is watched.
    toBrowser.on('error', () => undefined);
    fromBrowser.on('error', () => undefined);
  }

  send(message: string): void {
    this.#toBrowser.write(`${message}\0`);
  }

  close(): void {
    this.#toBrowser.end();
  }

  #receive(data: Buffer): void {
    let start = 0;
    for (let end = data.indexOf(0); end !== -1; end = data.indexOf(0, start)) {
      this.#keep(data.subarray(start, end));
      const message = this.#rest;
      const isWhole = this.#length <= LONGEST_MESSAGE;
      this.#rest = [];
      this.#length = 0;
      start = end + 1;
      if (isWhole) this.onmessage?.(Buffer.concat(message).toString());
    }
    this.#keep(data.subarray(start));
  }

  #keep(part: Buffer): void {
    this.#length += part.length;
    if (this.#length > LONGEST_MESSAGE) this.#rest = [];
    else if (part.length > 0) this.#rest.push(part);
  }
}
