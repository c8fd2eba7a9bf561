import { inspect } from 'node:util';
import { parentPort } from 'node:worker_threads';
import { readTrackFile, type TrackFile } from '../main/library/tags/file-reading';
import type { ReaderMessage } from '../main/library/tags/tag-readers';

const send = (message: ReaderMessage) => parentPort?.postMessage(message);
const line =
  (level: 'debug' | 'warn') =>
  (message: string, ...details: unknown[]) =>
    send({ level, text: [message, ...details.map((detail) => inspect(detail))].join(' ') });
const log = { debug: line('debug'), warn: line('warn') };

/** Files are read one after another, so that the answers come in the order of the requests. */
let last = Promise.resolve();

parentPort?.on('message', (file: TrackFile) => {
  last = last.then(async () => send({ reading: await readTrackFile(file, log) }));
});
