/** The engine's errors when the page or the window goes during a call. */
const GONE = /closed|crashed|destroyed|detached|navigated|Cannot find context|uniqueContextId not found/i;

/** Starts work that nobody waits for. Its failure is logged, unless it failed because the window or page has gone. */
export function inBackground(work: Promise<unknown>): void {
  work.catch((error: Error) => {
    if (!GONE.test(error.message)) console.error('[SHELL]', error);
  });
}
