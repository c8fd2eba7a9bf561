import { execFile } from 'node:child_process';
import { readlinkSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';

/** How long the browser of a start that was killed may take to end by itself. */
const PATIENCE_MS = 5000;

/**
 * Frees a profile that an earlier browser has left locked. A browser that finds its profile locked hands over to the
 * one that holds it, or refuses to start when the computer has another name now. Only one start of the application
 * works on a data folder, so nobody else can need the profile. Mostly it is free, and there is nothing to wait for.
 */
export function releaseProfile(folder: string): Promise<void> | undefined {
  const lock = join(folder, 'SingletonLock');
  const holder = readHolder(lock);
  return holder === undefined ? undefined : takeFrom(holder, folder);
}

function readHolder(lock: string): string | undefined {
  try {
    return readlinkSync(lock);
  } catch {
    return undefined;
  }
}

async function takeFrom(holder: string, folder: string): Promise<void> {
  const [, host, pid] = /^(.*)-(\d+)$/.exec(holder) ?? [];
  if (host === hostname()) await waitForEnd(Number(pid), folder);
  // What is left of these would lead the next browser to the one that is gone.
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) {
    await rm(join(folder, name), { force: true });
  }
}

/** Kills a browser that does not end by itself. Its application is gone, so nobody uses it any more. */
async function waitForEnd(pid: number, folder: string): Promise<void> {
  for (const limit = Date.now() + PATIENCE_MS; isAlive(pid) && Date.now() < limit; ) await pause(50);
  // Another program can have the number by now.
  if (!isAlive(pid) || !(await commandOf(pid)).includes(folder)) return;
  process.kill(pid, 'SIGKILL');
  await pause(200);
}

async function commandOf(pid: number): Promise<string> {
  const { stdout } = await promisify(execFile)('ps', ['-o', 'args=', '-p', String(pid)]).catch(() => ({ stdout: '' }));
  return stdout;
}

function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
