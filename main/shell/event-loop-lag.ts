/*
 * Measures how late a 100 ms timer fires, warns of long delays and sums them up every five
 * seconds; neither timer keeps the process alive.
 */
import { logger } from '../logger';

const TICK_MS = 100;
const STALL_MS = 250;
const REPORT_INTERVAL_MS = 5000;

/** With `HARBENLOW_EVENT_LOOP_LAG` set, the log tells whenever the main process stood still. */
export function startEventLoopLagMonitor(): void {
  if (!process.env.HARBENLOW_EVENT_LOOP_LAG) return;
  let last = performance.now();
  let longest = 0;
  let stalls = 0;

  setInterval(() => {
    const now = performance.now();
    // A tick 400 ms after the last has a lag of 300, which counts as a stall.
    const lag = Math.round(now - last - TICK_MS);
    last = now;
    longest = Math.max(longest, lag);
    if (lag <= STALL_MS) return;
    stalls++;
    logger.warn(`[LOOP-LAG] main-thread stall: ${lag}ms`);
  }, TICK_MS).unref();

  setInterval(() => {
    logger.info(`[LOOP-LAG] max stall in last 5s: ${longest}ms (${stalls} > ${STALL_MS}ms)`);
    longest = 0;
    stalls = 0;
  }, REPORT_INTERVAL_MS).unref();

  logger.info('[LOOP-LAG] event-loop-lag monitor active');
}
