import { readlinkSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/** How long the browser of a start that was killed may take to end. */
const PATIENCE_MS = 2000;

/**
 * Frees a profile that an earlier browser has left locked. A browser that finds its profile locked hands over to the
 * one that holds it, or refuses to start when the computer has another name now. Only one start of the application
 * works on a data folder, so nobody else can need the profile. Mostly it is free, and there is nothing to wait for.
 */
export function releaseProfile(folder: string): Promise<void> | undefined {
  const lock = join(folder, 'SingletonLock');
  const holder = readHolder(lock);
  return holder === undefined ? undefined : takeFrom(holder, lock);
}

function readHolder(lock: string): string | undefined {
  try {
    return readlinkSync(lock);
  } catch {
    return undefined;
  }
}

async function takeFrom(holder: string, lock: string): Promise<void> {
  const [, host, pid] = /^(.*)-(\d+)$/.exec(holder) ?? [];
  for (const limit = Date.now() + PATIENCE_MS; Date.now() < limit; await pause(50)) {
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
