import { logger } from '../logger';

const TICK = 100;
const STALL = 250;
const REPORT_INTERVAL = 5000;

/** With `HARBENLOW_EVENT_LOOP_LAG` set, the log tells whenever the main process stood still. */
export function startEventLoopLagMonitor(): void {
  if (!process.env.HARBENLOW_EVENT_LOOP_LAG) return;
  let last = performance.now();
  let longest = 0;
  let stalls = 0;

  setInterval(() => {
    const now = performance.now();
    const lag = Math.round(now - last - TICK);
    last = now;
    longest = Math.max(longest, lag);
    if (lag <= STALL) return;
    stalls++;
    logger.warn(`[LOOP-LAG] main-thread stall: ${lag}ms`);
  }, TICK).unref();

  setInterval(() => {
    logger.info(`[LOOP-LAG] max stall in last 5s: ${longest}ms (${stalls} > ${STALL}ms)`);
    longest = 0;
    stalls = 0;
  }, REPORT_INTERVAL).unref();

  logger.info('[LOOP-LAG] event-loop-lag monitor active');
}
