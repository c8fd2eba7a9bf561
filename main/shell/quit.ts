import { logger } from '../logger';

export interface QuitStep {
  /** What the log says that the application waited for, as in "the tag write queue". */
  name: string;
  run(): void | Promise<void>;
}

/** From this moment on the log tells what the quit waits for. */
const NOTABLE_WAIT_MS = 500;

/** Runs the steps one after the other. A step that fails is logged and does not keep the next ones from running. */
export async function runQuitSteps(steps: QuitStep[]): Promise<void> {
  for (const { name, run } of steps) {
    const start = Date.now();
    const notice = setTimeout(() => logger.info(`[QUIT] Waiting for ${name}...`), NOTABLE_WAIT_MS);
    try {
      await run();
    } catch (error) {
      logger.error(`[QUIT] Failed to stop ${name}:`, error);
    }
    clearTimeout(notice);
    const waited = Date.now() - start;
    if (waited >= NOTABLE_WAIT_MS) logger.info(`[QUIT] Waited ${waited} ms for ${name}`);
  }
}
