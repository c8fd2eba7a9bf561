import { setTimeout as pause } from 'node:timers/promises';
import { logger } from '../logger';

export interface QuitStep {
  /** What the log says that the application waited for, as in "the tag write queue". */
  name: string;
  run(): void | Promise<void>;
}

/** From this moment on the log tells what the quit waits for. */
const NOTABLE_WAIT_MS = 500;
/** A step that takes longer waits for something that does not answer, such as a drive that has gone. */
const STEP_LIMIT_MS = 10_000;

/**
 * Runs the steps one after the other. One that fails is logged and does not keep the next ones from running, nor does
 * one that never ends; but then this fails, since what still runs would hold up the process.
 */
export async function runQuitSteps(steps: QuitStep[], stepLimitMs = STEP_LIMIT_MS): Promise<void> {
  const unfinished: string[] = [];
  for (const { name, run } of steps) {
    const start = Date.now();
    const notice = setTimeout(() => logger.info(`[QUIT] Waiting for ${name}...`), NOTABLE_WAIT_MS);
    try {
      const outcome = await Promise.race([run(), pause(stepLimitMs, 'unfinished', { ref: false })]);
      if (outcome === 'unfinished') unfinished.push(name);
    } catch (error) {
      logger.error(`[QUIT] Failed to stop ${name}:`, error);
    }
    clearTimeout(notice);
    const waited = Date.now() - start;
    if (waited >= NOTABLE_WAIT_MS) logger.info(`[QUIT] Waited ${waited} ms for ${name}`);
  }
  if (unfinished.length > 0) throw new Error(`Still running after ${stepLimitMs} ms: ${unfinished.join(', ')}`);
}
