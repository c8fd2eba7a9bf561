import { rename } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import { exists } from './not-found';

const MOST_TRIES = 5;
const RETRY_DELAY_MS = 200;

/** Windows renames no folder while a virus scanner reads a file in it. That is soon over. */
export async function renameFolder(from: string, to: string): Promise<void> {
  for (let triesLeft = MOST_TRIES; ; triesLeft -= 1) {
    try {
      return await rename(from, to);
    } catch (error) {
      const isBusy = ['EPERM', 'EACCES', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '');
      if (!isBusy || triesLeft === 1 || (await exists(to))) throw error;
    }
    await pause(RETRY_DELAY_MS);
  }
}
