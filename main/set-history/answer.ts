import type { RequestAnswer, RequestArguments, RequestName } from '../../common/contract';
import type { JsonList } from '../../platform/desktop-shell';
import { handleWithAuth } from '../shell/requests';

const IN_PROGRESS = { get: 'getting', list: 'listing', run: 'running', update: 'updating' } as const;

/**
 * Answers a request whose failures the window knows by what was being done: "Failed to get top tracks". The log has the
 * error itself.
 */
export function answer<Name extends RequestName>(
  channel: Name,
  work: `${keyof typeof IN_PROGRESS} ${string}`,
  handler: (...args: RequestArguments<Name>) => Promise<RequestAnswer<Name> | JsonList>,
): void {
  const inProgress = work.replace(/^\w+/, (verb) => IN_PROGRESS[verb as keyof typeof IN_PROGRESS]);
  handleWithAuth(channel, (_request, ...args) => handler(...args), {
    failure: `[IPC] Error ${inProgress}:`,
    toFailedAnswer() {
      throw new Error(`Failed to ${work}`);
    },
  });
}
