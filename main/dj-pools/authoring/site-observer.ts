import { setTimeout as pause } from 'node:timers/promises';
import type { ObservedElement } from '../../../common/dj-pool-authoring';
import type { SiteView } from '../../../platform/shell-sites';
import { StoppedError } from '../../jobs';
import type { PoolSession } from '../sites/pool-session';
import { withoutSecrets } from './element-privacy';
import { recorderCancelScript } from './page-library';

/** How long the user may take for one step. */
const USER_ACTION_TIMEOUT_MS = 300_000;
const RETRY_MS = 50;

/** A window that has just opened is still on its way to its first page. Fails when the site cannot be reached. */
export async function untilPageIsThere({ site, view, pool }: PoolSession, signal?: AbortSignal): Promise<void> {
  // Whoever waits no longer must not stop a page that its user looks at.
  await view.whenLoaded().catch(() => undefined);
  if (!site.isShown) throw new StoppedError();
  signal?.throwIfAborted();
  // It may be in order again since it showed an error, or nothing.
  if (!view.url || (view.status ?? 200) >= 500) await view.load(pool.recipe.homepageUrl, signal);
}

/**
 * Waits until the user does on the shown site what the script looks for, also when they go to other pages before. Answers
 * nothing when they took too long, or when the signal has called it off. Then the page is as it was.
 */
export async function observeUser<Observed extends ObservedElement>(
  { site, view }: PoolSession,
  buildScript: (timeoutMs: number) => string,
  signal: AbortSignal,
): Promise<Observed | undefined> {
  const end = Date.now() + USER_ACTION_TIMEOUT_MS;
  while (!signal.aborted && Date.now() < end) {
    if (!site.isShown) throw new StoppedError();
    const script = view.runScript(buildScript(end - Date.now())) as Promise<Observed | null>;
    try {
      const observed = await stoppable(script, view, signal);
      return observed && !signal.aborted ? withoutSecrets(observed) : undefined;
    } catch {
      // The page was left. The user goes on in the next one.
      await pause(RETRY_MS);
      if (site.isShown) await view.whenLoaded().catch(() => undefined);
    }
  }
  return undefined;
}

/** The script itself is told to stop, until it has: it may not even have begun when it is called off. */
async function stoppable<Answer>(script: Promise<Answer>, view: SiteView, signal: AbortSignal): Promise<Answer> {
  let hasEnded = false;
  const stop = async () => {
    for (; !hasEnded; await pause(RETRY_MS)) await view.glance(recorderCancelScript);
  };
  signal.addEventListener('abort', stop);
  if (signal.aborted) void stop();
  try {
    return await script;
  } finally {
    hasEnded = true;
    signal.removeEventListener('abort', stop);
  }
}
