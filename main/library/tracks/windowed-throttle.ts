/**
 * Says which of many equal failures are worth a line in the log: the first ones of each stretch of time, then every
 * so manieth.
 */
export function createWindowedThrottle(windowLengthMs: number, first = 20, every = 50) {
  let start = Number.NEGATIVE_INFINITY;
  let count = 0;
  return (now: number): { log: boolean; count: number } => {
    if (now - start > windowLengthMs) {
      start = now;
      count = 0;
    }
    count += 1;
    return { log: count <= first || count % every === 0, count };
  };
}
