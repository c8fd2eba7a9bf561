import { readlink, rm } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/** How long the browser of a start that was killed may take to end. */
const PATIENCE = 2000;

/**
 * Frees a profile that an earlier browser has left locked. A browser that finds its profile locked hands over to the
 * one that holds it, or refuses to start when the computer has another name now. Only one start of the application
 * works on a data folder, so nobody else can need the profile.
 */
export async function releaseProfile(folder: string): Promise<void> {
  const lock = join(folder, 'SingletonLock');
  const holder = await readlink(lock).catch(() => undefined);
  if (!holder) return;
  const [, host, pid] = /^(.*)-(\d+)$/.exec(holder) ?? [];
  for (const limit = Date.now() + PATIENCE; Date.now() < limit; await pause(50)) {
    if (host !== hostname() || !isAlive(Number(pid))) break;
  }
  await rm(lock, { force: true });
}

function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
