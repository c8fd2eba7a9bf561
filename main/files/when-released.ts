import { renameSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';

const MOST_TRIES = 5;
const RETRY_DELAY_MS = 200;

/**
 * Moves or removes something. Windows refuses that for a file which a virus scanner reads, and for the folders around it.
 * That is soon over. The work is done anew each time, with all that it looks at before.
 */
export async function whenReleased<Result>(work: () => Promise<Result>, platform = process.platform): Promise<Result> {
  for (let triesLeft = MOST_TRIES; ; triesLeft -= 1) {
    try {
      return await work();
    } catch (error) {
      if (!isHeld(error, platform) || triesLeft === 1) throw error;
    }
    await pause(RETRY_DELAY_MS);
  }
}

/** The same for a small file of our own that is written at once. Everything else stands still meanwhile. */
export function renameAtOnce(from: string, to: string, platform = process.platform): void {
  for (let triesLeft = MOST_TRIES; ; triesLeft -= 1) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (!isHeld(error, platform) || triesLeft === 1) throw error;
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RETRY_DELAY_MS);
  }
}

function isHeld(error: unknown, platform: NodeJS.Platform): boolean {
  return platform === 'win32' && ['EPERM', 'EACCES', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '');
}
