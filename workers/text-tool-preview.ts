/*
 * Finds the changes a text tool would make and sends them in batches of JSON bytes, then their
 * total number as the answer.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { openDataSource } from '../main/database/data-source';
import { AsciiJsonWriter } from '../main/database/worker/ascii-json';
import type { WorkerMessage } from '../main/in-worker';
import { findChanges } from '../main/tags/text-tools/find-changes';
import type { PreviewStart } from '../main/tags/text-tools/text-tool-preview';

const { dbPath, ...request } = workerData as PreviewStart;
const send = (message: WorkerMessage<number, Uint8Array>, ...transferred: ArrayBuffer[]) =>
  parentPort?.postMessage(message, transferred);

const db = openDataSource(dbPath);
const json = new AsciiJsonWriter();
let count = 0;
for (const changes of findChanges(db, request)) {
  // Batches of 3, 0 and 2 changes give two reports and the answer 5.
  if (changes.length === 0) continue;
  count += changes.length;
  const report = json.writeList(changes.map((change) => JSON.stringify(change)));
  // The buffer is handed over, so `report` must not be used after this.
  send({ report }, report.buffer);
}
db.destroy();
send({ answer: count });
