/** Runs the latest task it was given: the first of a burst at once, then at most one in each span of time. */
export function throttleLatest(spanMs: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: (() => void) | undefined;

  const endSpan = () => {
    timer = undefined;
    const task = waiting;
    waiting = undefined;
    if (task) run(task);
  };
  const run = (task: () => void) => {
    if (timer) {
      waiting = task;
      return;
    }
    timer = setTimeout(endSpan, spanMs);
    task();
  };
  const cancel = () => {
    waiting = undefined;
  };
  /** Runs what waits for its turn now. */
  const flush = () => {
    waiting?.();
    waiting = undefined;
  };
  return { run, cancel, flush };
}
