/*
 * Runs one duplicate scan with the order from its start data and sends progress as reports. A
 * failure is not sent as a message: it is thrown again, and reaches the starting thread as the
 * worker's error event.
 */
import { parentPort, workerData } from 'node:worker_threads';
import type { DuplicateScanOutcome, DuplicateScanProgress } from '../common/duplicates';
import { errorOf, failureOf } from '../common/failures';
import { openDataSource } from '../main/database/data-source';
import { runScan } from '../main/duplicates/scan/run-scan';
import { beginSaving, type ScanStart } from '../main/duplicates/scan/scan-thread';
import type { WorkerMessage } from '../main/in-worker';

const { dbPath, turn, ...order } = workerData as ScanStart;
const send = (message: WorkerMessage<DuplicateScanOutcome, DuplicateScanProgress>) => parentPort?.postMessage(message);

try {
  const db = openDataSource(dbPath);
  const outcome = await runScan(db, order, {
    report: (progress) => send({ report: progress }),
    beginSaving: () => beginSaving(turn),
  });
  db.destroy();
  // A scan may end without an outcome; then no answer is sent, and the thread's end is the only
  // sign.
  if (outcome) send({ answer: outcome });
} catch (error) {
  // The database engine's own errors do not survive the way between threads.
  throw Object.assign(errorOf(failureOf(error)), { stack: (error as Error).stack });
}
