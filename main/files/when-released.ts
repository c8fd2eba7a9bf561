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
      const isHeld = ['EPERM', 'EACCES', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '');
      if (platform !== 'win32' || !isHeld || triesLeft === 1) throw error;
    }
    await pause(RETRY_DELAY_MS);
  }
}
