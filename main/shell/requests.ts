import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';
import { desktopShell, type JsonList, type MessageHandler, type MessageSender } from '../../platform/desktop-shell';
import { logger } from '../logger';

export type RequestHandler<Name extends RequestName> = (
  request: MessageSender,
  ...args: RequestArguments<Name>
) => RequestAnswer<Name> | JsonList | Promise<RequestAnswer<Name> | JsonList>;

let authenticated = false;
let deferred: (() => void)[] = [];

/** Answers a request of the window at any time, also before a user has signed in. */
export function handle<Name extends RequestName>(channel: Name, handler: RequestHandler<Name>): void {
  desktopShell().messages.handle(channel, handler as MessageHandler);
}

/** Answers a request of the window once a user has signed in, and refuses it before. */
export function handleWithAuth<Name extends RequestName>(channel: Name, handler: RequestHandler<Name>): void {
  handle(channel, (request, ...args) => {
    if (!authenticated) {
      logger.warn(`[Auth] Blocked IPC call to "${channel}" — not authenticated`);
      throw new Error('Not authenticated');
    }
    return handler(request, ...args);
  });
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
