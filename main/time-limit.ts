/**
 * Aborts after this time, as `AbortSignal.timeout` does. In Node.js 20 that one may never fire where only an
 * `AbortSignal.any` listens to it: nothing holds on to it until then.
 */
export function timeLimit(ms: number): AbortSignal {
  const limit = new AbortController();
  setTimeout(
    () => limit.abort(new DOMException('The operation was aborted due to timeout', 'TimeoutError')),
    ms,
  ).unref();
  return limit.signal;
}

/** Fails when the work takes longer. The work itself goes on; nobody waits for it. */
export async function withTimeLimit<Result>(work: Promise<Result>, milliseconds: number, message: string) {
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(message)), milliseconds);
  });
  try {
    return await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}
