/** What the engine says when the page or the window went in the middle of something. */
const GONE = /closed|crashed|detached|navigated|Cannot find context|uniqueContextId not found/i;

/** Lets work go on that nobody waits for. Its failure is told, unless it only ran out of a window to work on. */
export function inBackground(work: Promise<unknown>): void {
  work.catch((error: Error) => {
    if (!GONE.test(error.message)) console.error('[SHELL]', error);
  });
}
