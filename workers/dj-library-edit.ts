/*
 * Makes one library edit from its start data and sends the result as the answer.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { type EditedLibrary, makeLibraryEdit } from '../main/dj/propagation/library-edit';
import type { WorkerMessage } from '../main/in-worker';
import { type LogLine, logger } from '../main/logger';

const send = (message: WorkerMessage<EditedLibrary, LogLine>) => parentPort?.postMessage(message);
// Set before the edit begins, so that its log lines go out as reports.
logger.handLinesTo((report) => send({ report }));
send({ answer: await makeLibraryEdit(workerData) });
