/*
 * Runs sync jobs on request, all on one shared `SyncLibrary`, with a sync opened anew for each
 * request. Progress and log lines go out during a job, then an answer or a failure. These messages
 * name no request, so the asker can match them only by having one job under way at a time.
 */
import { parentPort, workerData } from 'node:worker_threads';
import type { DjSyncProgress } from '../common/dj';
import { failureOf } from '../common/failures';
import { openDataSource } from '../main/database/data-source';
import { SyncLibrary } from '../main/dj/sync/import/sync-library';
import { openSync } from '../main/dj/sync/open-sync';
import type { SyncMessage, SyncPassStart, SyncRequest } from '../main/dj/sync/sync-pass';
import { throttled } from '../main/jobs';
import { logger } from '../main/logger';

const send = (message: SyncMessage) => parentPort?.postMessage(message);
logger.handLinesTo((line) => send({ line }));

const { dbPath, locations } = workerData as SyncPassStart;
const library = new SyncLibrary(openDataSource(dbPath), locations);

parentPort?.on('message', async ({ location, job, args }: SyncRequest) => {
  const report = throttled((progress: DjSyncProgress) => send({ progress }));
  const sync = openSync(location, library);
  // Taken by its name, the method would lose `this` without `bind`. A sync that lacks the job
  // gives the answer undefined.
  const run = sync[job]?.bind(sync) as ((...args: unknown[]) => Promise<unknown>) | undefined;
  try {
    const answer = await run?.(...args, report);
    // It is the last word on this library.
    report.flush();
    send({ answer });
  } catch (error) {
    send({ failure: failureOf(error) });
  }
});
