/*
 * Carries requests, answers and events between pages and handlers as JSON arrays over a socket. A
 * request goes to the handler registered for its channel, and the reply repeats its id so that the
 * page can match the two. The id 0 marks a message that wants no reply, not even a failure. Events
 * begin with the channel's name where replies have the id.
 */
import type { WebSocket } from 'ws';
import type { PageMessage } from '../../common/bridge-messages';
import { failureOf } from '../../common/failures';
import { encode, revive } from '../../common/wire-format';
import { JsonList, type MessageHandler, type ShellMessages, type ShellWindow } from '../desktop-shell';
import type { PageHost } from '../page-host';
import { WaitingLists } from './waiting-lists';

/** Answers the requests that pages make over their sockets. */
export class ChromiumMessages implements ShellMessages {
  readonly #handlers = new Map<string, MessageHandler>();
  readonly #lists: WaitingLists;

  constructor(pages: PageHost) {
    this.#lists = new WaitingLists(pages);
  }

  handle(channel: string, handler: MessageHandler): void {
    if (this.#handlers.has(channel)) throw new Error(`"${channel}" has a handler already.`);
    this.#handlers.set(channel, handler);
  }

  removeHandler(channel: string): void {
    this.#handlers.delete(channel);
  }

  /** Serves one page for as long as its socket is open. */
  serve(window: ShellWindow, socket: WebSocket): void {
    // Requests do not wait for each other, so a quick answer can overtake a slow one that was
    // asked for earlier.
    socket.on('message', async (data) => {
      const [id, channel, args, marks] = JSON.parse(data.toString()) as PageMessage;
      try {
        // The await stands inside the try, so a handler that throws and one that rejects end in
        // the same failure reply.
        const answer = await this.#answer(window, channel, revive(args, marks) as never[]);
        if (id === 0) return;
        // The list itself stays behind with `WaitingLists`, and the fifth place of the reply holds
        // what `add` returned for it.
        if (answer instanceof JsonList) socket.send(JSON.stringify([id, null, null, null, this.#lists.add(answer)]));
        else sendAnswer(socket, id, answer);
      } catch (error) {
        if (id !== 0) socket.send(JSON.stringify([id, null, null, failureOf(error)]));
      }
    });
  }

  #answer(window: ShellWindow, channel: string, args: never[]): unknown {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for "${channel}".`);
    return handler({ window }, ...args);
  }
}

function sendAnswer(socket: WebSocket, id: number, answer: unknown): void {
  const { json, marks } = encode(answer);
  // `json` is text already, and stringifying it again would send a quoted string. Id 7 with the
  // encoded answer `true` gives `[7,true]`.
  socket.send(marks ? `[${id},${json},${JSON.stringify(marks)}]` : `[${id},${json}]`);
}

export function sendEvent(socket: WebSocket, channel: string, payload: unknown[]): void {
  const { json, marks } = encode(payload);
  socket.send(`[${JSON.stringify(channel)},${json}${marks ? `,${JSON.stringify(marks)}` : ''}]`);
}
