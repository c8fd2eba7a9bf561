import type { Failure } from './failures';
import type { Marks } from './wire-format';

/**
 * The three kinds of text on the socket between a page and the main process. Each is a JSON array whose last items are
 * left out when there is nothing to say, so that an answer which is JSON already only needs a frame of a few bytes.
 */

/** From the page. Id 0 asks for no answer. */
export type PageMessage = [id: number, channel: string, args: unknown[], marks?: Marks];
/**
 * To the page: the answer to the request of that id, or why it failed. The parts of a long list wait on the page
 * server instead, at the given addresses: fetched from there they come in half the time and hold up no other message.
 */
export type AnswerMessage = [
  id: number,
  value: unknown,
  marks?: Marks | null,
  failure?: Failure | null,
  listParts?: string[],
];
/** To the page: an event. */
export type EventMessage = [channel: string, payload: unknown[], marks?: Marks];
