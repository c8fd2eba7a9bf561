import { setTimeout as pause } from 'node:timers/promises';

/** How long file calls under way may take to end by themselves. */
const FILE_CALLS_LIMIT_MS = 1000;

/**
 * Ends this process. A plain exit first waits for every file call under way, and on a drive that does not answer that
 * can take for ever: then a signal ends the process.
 */
export async function endProcess(code = process.exitCode, isHeldUp = false): Promise<void> {
  const limit = Date.now() + FILE_CALLS_LIMIT_MS;
  while (!isHeldUp && hasFileCalls()) {
    await pause(20);
    isHeldUp = Date.now() > limit;
  }
  if (isHeldUp) process.kill(process.pid, 'SIGKILL');
  process.exit(code);
}

function hasFileCalls(): boolean {
  return process.getActiveResourcesInfo().some((name) => name.startsWith('FSReq'));
}
