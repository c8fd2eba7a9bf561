import type { AnswerMessage, EventMessage } from '../common/bridge-messages';
import { runWithConcurrency } from '../common/concurrency';
import { errorOf } from '../common/failures';
import { encode, revive } from '../common/wire-format';

interface PendingRequest {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** More of a list at a time would come no sooner, and hold the page up for seconds where it has a hundred parts. */
const PARTS_AT_ONCE = 4;

/** The page's socket to the main process. Requests made before it is open wait for it. */
export class Connection {
  readonly #pending = new Map<number, PendingRequest>();
  readonly #socket: WebSocket;
  #waiting: string[] = [];
  #lastId = 0;
  /** The page server's address of this start. */
  readonly #server: string;

  constructor(server: string, path: string, onEvent: (channel: string, payload: unknown[]) => void) {
    this.#server = server;
    this.#socket = new WebSocket(`${server.replace(/^http/, 'ws')}/${path}`);
    this.#socket.onopen = () => {
      for (const text of this.#waiting) this.#socket.send(text);
      this.#waiting = [];
    };
    this.#socket.onmessage = ({ data }) => {
      const message = JSON.parse(data as string) as AnswerMessage | EventMessage;
      if (typeof message[0] === 'number') this.#settle(message as AnswerMessage);
      else onEvent(message[0], revive(message[1], message[2] ?? undefined) as unknown[]);
    };
    this.#socket.onclose = () => {
      for (const { reject } of this.#pending.values()) reject(new Error('The application has ended.'));
      this.#pending.clear();
    };
  }

  request(channel: string, args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (this.#socket.readyState > WebSocket.OPEN) throw new Error('The application has ended.');
      const id = ++this.#lastId;
      this.#send(id, channel, args);
      this.#pending.set(id, { resolve, reject });
    });
  }

  /** Sends without waiting for an answer. */
  tell(channel: string, args: unknown[]): void {
    this.#send(0, channel, args);
  }

  #send(id: number, channel: string, args: unknown[]): void {
    const { json, marks } = encode(args);
    const text = `[${id},${JSON.stringify(channel)},${json}${marks ? `,${JSON.stringify(marks)}` : ''}]`;
    if (this.#socket.readyState === WebSocket.CONNECTING) this.#waiting.push(text);
    else this.#socket.send(text);
  }

  #settle([id, value, marks, failure, listParts]: AnswerMessage): void {
    const request = this.#pending.get(id);
    this.#pending.delete(id);
    if (listParts) request?.resolve(this.#fetchList(listParts));
    else if (failure) request?.reject(errorOf(failure));
    else request?.resolve(revive(value, marks ?? undefined));
  }

  async #fetchList(addresses: string[]): Promise<unknown[]> {
    const parts = await runWithConcurrency(addresses, (address) => this.#fetchPart(address), PARTS_AT_ONCE);
    return parts.flat();
  }

  async #fetchPart(address: string): Promise<unknown[]> {
    const response = await fetch(`${this.#server}/${address}`);
    if (!response.ok) throw new Error(`The application answered ${response.status}.`);
    const bytes = (await response.arrayBuffer()) as ArrayBuffer & { transfer(length: number): ArrayBuffer };
    // Takes the browser less than its own `json()` and `text()`, which read in small pieces.
    const part: unknown[] = JSON.parse(new TextDecoder().decode(bytes));
    // Gives back the memory at once. By itself the browser would keep the bytes of whole lists for a while.
    bytes.transfer(0);
    return part;
  }
}
