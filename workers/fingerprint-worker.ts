/*
 * Makes fingerprints of the given tracks with an outside program, several files at a time. A file
 * gives two reports, one when it is begun and one with its attempt, and those of different files
 * can mix. The answer closes the run.
 */
import { basename } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';
import { runWithConcurrency } from '../common/concurrency';
import type { ListeningReport, ListeningStart } from '../main/duplicates/fingerprints/fingerprint-generation';
import type { FingerprintAttempt } from '../main/duplicates/fingerprints/fingerprint-repository';
import { generateFingerprint } from '../main/duplicates/fingerprints/fpcalc';
import type { WorkerMessage } from '../main/in-worker';

// Each start of a program holds up the process that starts it, or here only this thread.
const { program, tracks, filesAtATime, fileLimitMs } = workerData as ListeningStart;
const send = (message: WorkerMessage<'heard all', ListeningReport>) => parentPort?.postMessage(message);

await runWithConcurrency(
  tracks,
  async ({ id: trackId, filePath }) => {
    send({ report: { begun: basename(filePath) } });
    // A failure becomes an attempt with an error message. Left as a rejection, one unreadable file
    // would keep the final answer from being sent.
    const attempt = await generateFingerprint(program, filePath, fileLimitMs).then(
      (result): FingerprintAttempt => ({ trackId, ...result }),
      (error: Error): FingerprintAttempt => ({ trackId, errorMessage: error.message }),
    );
    send({ report: { attempt, filePath } });
  },
  filesAtATime,
);
send({ answer: 'heard all' });
