import { setTimeout as pause } from 'node:timers/promises';
import type { ObservedElement } from '../../../common/dj-pool-authoring';
import type { PoolSession } from '../sites/pool-session';
import { withoutSecrets } from './element-privacy';
import { recorderCancelScript } from './page-library';

/** How long the user may take for one step. */
const USER_ACTION_TIMEOUT_MS = 300_000;

export const siteClosed = () => new Error("The site's window was closed. Start again when it is open.");

/**
 * Waits until the user does on the shown site what the script looks for, also when they go to other pages before. Answers
 * nothing when they took too long, or when `cancelObserver` has called the wait off.
 */
export async function observeUser<Observed extends ObservedElement>(
  { site, view }: PoolSession,
  buildScript: (timeoutMs: number) => string,
  isWanted: () => boolean = () => true,
): Promise<Observed | undefined> {
  const end = Date.now() + USER_ACTION_TIMEOUT_MS;
  while (isWanted() && Date.now() < end) {
    if (!site.isShown) throw siteClosed();
    try {
      const observed = (await view.runScript(buildScript(end - Date.now()))) as Observed | null;
      return observed ? withoutSecrets(observed) : undefined;
    } catch {
      // The page was left. The user goes on in the next one.
      await pause(200);
      if (site.isShown) await view.whenLoaded().catch(() => undefined);
    }
  }
  return undefined;
}

/** The script in the page ends and answers nothing. */
export async function cancelObserver({ site, view }: PoolSession): Promise<void> {
  if (site.isShown) await view.glance(recorderCancelScript);
}
