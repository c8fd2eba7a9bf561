import { Worker } from 'node:worker_threads';
import { toldAs } from '../common/failures';
import { builtFile } from './built-file';
import { StoppedError } from './jobs';

/** What a thread sends: its answer at the end, or reports on the way there. */
export type WorkerMessage<Answer, Report = never> = { answer: Answer } | { report: Report };

interface WorkerJob<Report> {
  /** The name of a file in `workers/`, which answers with a `WorkerMessage`. */
  script: string;
  data: unknown;
  /** Ends the thread at once, unless `stop` is given. */
  signal?: AbortSignal;
  onReport?(report: Report): void;
  /** Tells the thread to come to an end by itself, for work that must not be torn off. */
  stop?(worker: Worker): void;
}

/** Runs one job on a thread of its own. Rejects when it fails, when it is stopped, and when the thread dies. */
export async function runInWorker<Answer, Report = never>(job: WorkerJob<Report>): Promise<Answer> {
  const { script, data, signal, onReport, stop } = job;
  signal?.throwIfAborted();
  const worker = new Worker(builtFile(`workers/${script}.js`), { workerData: data });
  let stopWork: (() => void) | undefined;
  try {
    return await new Promise<Answer>((resolve, reject) => {
      worker.on('message', (message: WorkerMessage<Answer, Report>) => {
        if ('answer' in message) resolve(message.answer);
        else onReport?.(message.report);
      });
      worker.on('error', reject);
      worker.on('exit', (code) => reject(toldAs('work-ended', `The thread "${script}" ended with code ${code}`)));
      stopWork = () => (stop ? stop(worker) : reject(signal?.reason ?? new StoppedError()));
      signal?.addEventListener('abort', stopWork, { once: true });
    });
  } finally {
    if (stopWork) signal?.removeEventListener('abort', stopWork);
    await worker.terminate();
  }
}
