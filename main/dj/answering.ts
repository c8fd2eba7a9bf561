import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';
import type { JsonList } from '../../platform/desktop-shell';
import { StoppedError } from '../jobs';
import { logger } from '../logger';
import { handleWithAuth, type RequestHandler } from '../shell/requests';

/** A rule speaks against what was asked for. The user reads why, and nothing has failed. */
export class Refusal extends Error {}

/** Answers a question about the DJ programs. */
export function answer<Name extends RequestName>(channel: Name, handler: RequestHandler<Name>): void {
  handleWithAuth(channel, handler, { failure: failureOf(channel) });
}

/** Answers a request that changes something, also with why it could not be done. */
export function answerChange<Name extends RequestName>(
  channel: Name,
  handler: RequestHandler<Name>,
  toFailure: (error: string, ...args: RequestArguments<Name>) => RequestAnswer<Name>,
): void {
  const answerAlways: RequestHandler<Name> = async (request, ...args): Promise<RequestAnswer<Name> | JsonList> => {
    try {
      return await handler(request, ...args);
    } catch (error) {
      if (!(error instanceof Refusal || error instanceof StoppedError)) logger.error(failureOf(channel), error);
      return toFailure(messageOf(error), ...args);
    }
  };
  handleWithAuth(channel, answerAlways);
}

export function messageOf(error: unknown): string {
  return (error instanceof Error && error.message) || 'Unknown error';
}

/** By the request's name in the list of channels. */
function failureOf(channel: RequestName): string {
  return `Error in ${channel.toUpperCase().replaceAll(/[:-]/g, '_')} handler:`;
}
