/** The engine's errors when the page or the window goes during a call. */
const GONE =
  /closed|crashed|destroyed|detached|navigated|Cannot find context|uniqueContextId not found|No target with given id/i;

export const isGone = (error: unknown) => GONE.test((error as Error).message);

/** Starts work that nobody waits for. Its failure is logged, unless it failed because the window or page has gone. */
export function inBackground(work: Promise<unknown>): void {
  work.catch((error: Error) => {
    if (!isGone(error)) console.error('[SHELL]', error);
  });
}
