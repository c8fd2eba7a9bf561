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
