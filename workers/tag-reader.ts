/*
 * Reads track files in loads and answers each load with one list of readings, in the order of its
 * files. Between answers, progress shows only in the counter `filesRead`.
 */
import { inspect } from 'node:util';
import { parentPort, workerData } from 'node:worker_threads';
import { type FileReading, readTrackFile, type TrackFile } from '../main/library/tags/file-reading';
import type { ReaderMessage, ReaderStartData } from '../main/library/tags/tag-readers';

const { filesRead } = workerData as ReaderStartData;
const send = (message: ReaderMessage) => parentPort?.postMessage(message);
/**
 * Details become text here, as a function among them could not be cloned into a message. 'Skipped'
 * with { code: 5 } gives "Skipped { code: 5 }".
 */
const line =
  (level: 'debug' | 'warn') =>
  (message: string, ...details: unknown[]) =>
    send({ level, text: [message, ...details.map((detail) => inspect(detail))].join(' ') });
const log = { debug: line('debug'), warn: line('warn') };

/** Files are read one after another, so that the answers come in the order of the requests. */
let last = Promise.resolve();

parentPort?.on('message', (files: TrackFile[]) => {
  last = last.then(() => readLoad(files));
});

async function readLoad(files: TrackFile[]): Promise<void> {
  const readings: FileReading[] = [];
  for (const file of files) {
    readings.push(await readTrackFile(file, log));
    // Atomic, so that no count is lost when threads add to shared memory at once.
    Atomics.add(filesRead, 0, 1);
  }
  send({ readings });
}
