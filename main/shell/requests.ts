import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';
import { type Failure, failureOf, isRefusal, toldAs } from '../../common/failures';
import { reasons } from '../../common/reasons';
import { type PlainReasonKey, Refusal } from '../../common/refusal';
import { desktopShell, JsonList, type MessageHandler, type MessageSender } from '../../platform/desktop-shell';
import { StoppedError } from '../jobs';
import { logger } from '../logger';

type Answer<Name extends RequestName> = RequestAnswer<Name> | JsonList | Promise<RequestAnswer<Name> | JsonList>;
type RequestHandler<Name extends RequestName> = (
  request: MessageSender,
  ...args: RequestArguments<Name>
) => Answer<Name>;

/** What becomes of a failure. With nothing said it is logged, and the request rejects. */
interface RequestFailure<Name extends RequestName> {
  /** What the log says before the error. Nothing is logged when there is nothing to say. */
  failure?: string | ((...args: RequestArguments<Name>) => string | undefined);
  /**
   * How a request that changes something tells that it did not: false, for example. Every other request rejects, since
   * an empty answer would be taken for the truth.
   */
  failedAnswer?: RequestAnswer<Name>;
  /** Makes a failed answer that says what went wrong: `unsuccessful` for most of them. */
  toFailedAnswer?: (failure: Failure, ...args: RequestArguments<Name>) => RequestAnswer<Name>;
  /** What the window is told when the request rejects, in place of the error itself. */
  rejectsAs?: PlainReasonKey;
}

/** For `toFailedAnswer`: the form in which most requests that change something say why they did not. */
export const unsuccessful = (failure: Failure) => ({ success: false, ...failure }) as const;

const IN_PROGRESS = { get: 'getting', list: 'listing', run: 'running', update: 'updating' };

let authenticated = false;
let deferred: (() => void)[] = [];

/** Answers a request of the window at any time, also before a user has signed in. */
export function handle<Name extends RequestName>(
  channel: Name,
  handler: RequestHandler<Name>,
  failure?: RequestFailure<Name>,
): void {
  desktopShell().messages.handle(channel, withFailure(channel, handler, failure) as MessageHandler);
}

/** Answers a request of the window once a user has signed in, and refuses it before. */
export function handleWithAuth<Name extends RequestName>(
  channel: Name,
  handler: RequestHandler<Name>,
  failure?: RequestFailure<Name>,
): void {
  const answer = withFailure(channel, handler, failure);
  const guarded: RequestHandler<Name> = (request, ...args) => {
    if (authenticated) return answer(request, ...args);
    logger.warn(`[Auth] Blocked IPC call to "${channel}" — not authenticated`);
    throw toldAs('sign-in-needed', 'Not authenticated');
  };
  desktopShell().messages.handle(channel, guarded as MessageHandler);
}

/** For requests whose failures the window knows by what was being done: "Failed to get top tracks". */
export function handleOrFailAs<Name extends RequestName>(
  channel: Name,
  key: PlainReasonKey,
  work: (...args: RequestArguments<Name>) => Answer<Name>,
): void {
  const doing = reasons[key].replace(/^Failed to (\w+)/, (_words, verb: keyof typeof IN_PROGRESS) => IN_PROGRESS[verb]);
  const failure = `[IPC] Error ${doing}:`;
  handleWithAuth(channel, (_request, ...args) => work(...args), { failure, rejectsAs: key });
}

/** Whatever fails on the way to an answer is logged here, once. */
function withFailure<Name extends RequestName>(
  channel: Name,
  handler: RequestHandler<Name>,
  { failure = describeRequest(channel), failedAnswer, toFailedAnswer, rejectsAs }: RequestFailure<Name> = {},
): RequestHandler<Name> {
  return async (request, ...args): Promise<RequestAnswer<Name> | JsonList> => {
    const report = (error: unknown) => {
      const text = typeof failure === 'string' ? failure : failure(...args);
      if (!text || error instanceof StoppedError) return;
      // A rule that speaks against what was asked for is no fault of the application. What lies behind others may be one.
      const isRule = isRefusal(error) && (error as Error).cause === undefined;
      logger[isRule ? 'warn' : 'error'](text, error);
    };
    try {
      const answer: RequestAnswer<Name> | JsonList = await handler(request, ...args);
      // The later parts of a long list are still on their way when it is answered.
      if (answer instanceof JsonList) Promise.all(answer.parts.map(async (part) => void (await part))).catch(report);
      return answer;
    } catch (error) {
      report(error);
      if (toFailedAnswer) return toFailedAnswer(failureOf(error), ...args);
      if (failedAnswer !== undefined) return failedAnswer;
      throw rejectsAs ? new Refusal(rejectsAs, {}, { cause: error }) : error;
    }
  };
}

/** As in "Error in TRACK_GETALL handler:". */
function describeRequest(channel: RequestName): string {
  return `Error in ${channel.toUpperCase().replaceAll(/[:-]/g, '_')} handler:`;
}

/** Opens the gate, which stays open for the rest of the run, and runs what waited for it. */
export function setAuthenticated(flag: boolean): void {
  authenticated = flag;
  if (!flag || deferred.length === 0) return;
  logger.info(`[Auth] User authenticated — running ${deferred.length} deferred task(s)`);
  const tasks = deferred;
  deferred = [];
  for (const task of tasks) task();
}

/** Runs a task as soon as a user has signed in: now, or when the gate opens. */
export function onAuthenticated(task: () => void): void {
  if (authenticated) task();
  else deferred.push(task);
}
