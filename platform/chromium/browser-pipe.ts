import type { Readable, Writable } from 'node:stream';
import type { ConnectionTransport } from 'puppeteer-core';

/** Carries the messages of the DevTools protocol through two pipes of the browser. A zero byte ends each of them. */
export class BrowserPipe implements ConnectionTransport {
  onmessage?: (message: string) => void;
  onclose?: () => void;
  #rest: Buffer[] = [];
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
      const message = Buffer.concat([...this.#rest, data.subarray(start, end)]).toString();
      this.#rest = [];
      start = end + 1;
      this.onmessage?.(message);
    }
    if (start < data.length) this.#rest.push(data.subarray(start));
  }
}
