import { parentPort, workerData } from 'node:worker_threads';
import { makeLibraryEdit } from '../main/dj/propagation/library-edit';
import type { WorkerMessage } from '../main/in-worker';
import { type LogLine, logger } from '../main/logger';

const send = (message: WorkerMessage<number, LogLine>) => parentPort?.postMessage(message);
logger.handLinesTo((report) => send({ report }));
send({ answer: await makeLibraryEdit(workerData) });
