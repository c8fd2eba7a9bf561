import type { CloudRefusal } from '../../services/api';

/** Timers know no longer time. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

let nextRequestAt = 0;

/** The searches leave the cloud alone for this long, whichever of them asks next. */
export function leaveCloudAlone(timeMs: number): void {
  nextRequestAt = Math.max(nextRequestAt, Date.now() + timeMs);
}

/** How long the cloud wants to be left alone. The header holds seconds, or the time itself. */
export function retryAfterMs({ headers }: CloudRefusal): number {
  const header = headers.get('Retry-After');
  if (!header) return 0;
  const seconds = Number(header);
  const wait = Number.isNaN(seconds) ? Date.parse(header) - Date.now() : seconds * 1000;
  return Math.max(wait, 0) || 0;
}

/** Resolves when the cloud can be asked again, and when the search is stopped. */
export async function untilCloudIsReady(signal: AbortSignal): Promise<void> {
  while (!signal.aborted && Date.now() < nextRequestAt) {
    await sleep(Math.min(nextRequestAt - Date.now(), LONGEST_TIMER_MS), signal);
  }
}

function sleep(timeMs: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const wake = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', wake);
      resolve();
    };
    const timer = setTimeout(wake, timeMs);
    signal.addEventListener('abort', wake);
  });
}
