import { Worker } from 'node:worker_threads';
import type { DjSyncProgress } from '../../../common/dj';
import { errorOf, type Failure, isRefusal, toldAs } from '../../../common/failures';
import { builtFile } from '../../built-file';
import { unlessSilent } from '../../files/drive-calls';
import { unlessStopped } from '../../jobs';
import { type LogLine, logger } from '../../logger';
import type { ProgramLocation, ProgramSync, ReportProgress } from './program-sync';

/** What the thread of a pass begins with. */
export interface SyncPassStart {
  dbPath: string;
  /** All libraries that this pass is about: some know of each other. */
  locations: ProgramLocation[];
}

export interface SyncRequest {
  location: ProgramLocation;
  job: keyof ProgramSync;
  args: unknown[];
}

export type SyncMessage = { answer: unknown } | { failure: Failure } | { progress: DjSyncProgress } | { line: LogLine };

/**
 * One pass over the libraries of the DJ programs, on a thread that begins with the first of them. They are read one
 * after the other. A thread that dies only costs the library that was being read. When a drive stops answering, nobody
 * waits for it.
 */
export class SyncPass {
  readonly #start: SyncPassStart;
  readonly #signal: AbortSignal;
  #worker: Worker | undefined;

  constructor(start: SyncPassStart, signal: AbortSignal) {
    this.#start = start;
    this.#signal = signal;
  }

  /** Does with one library what the program's own sync does. Unlike that, it can fail. */
  open(location: ProgramLocation): Required<ProgramSync> {
    const run = <Answer>(job: keyof ProgramSync, args: unknown[], report?: ReportProgress) =>
      this.#run<Answer>({ location, job, args }, report);
    return {
      fullSync: (report) => run('fullSync', [], report),
      incrementalSync: (report) => run('incrementalSync', [], report),
      syncSingleTrack: (trackId, filePath) => run('syncSingleTrack', [trackId, filePath]),
      syncHistory: (report) => run('syncHistory', [], report),
    };
  }

  async end(): Promise<void> {
    const worker = this.#worker;
    this.#worker = undefined;
    await worker?.terminate();
  }

  async #run<Answer>(request: SyncRequest, report?: ReportProgress): Promise<Answer> {
    try {
      // Libraries of one program are compared with each other.
      const paths = this.#start.locations.map(({ path }) => path);
      const answer = unlessSilent(paths, () => this.#ask<Answer>(request, report));
      return await unlessStopped(answer, this.#signal);
    } catch (error) {
      const end = this.end();
      // A thread that hangs with its drive may never end.
      if (!isRefusal(error, 'drive-silent')) await end;
      throw error;
    }
  }

  #ask<Answer>(request: SyncRequest, report?: ReportProgress): Promise<Answer> {
    this.#signal.throwIfAborted();
    this.#worker ??= new Worker(builtFile('workers/dj-sync.js'), { workerData: this.#start });
    const worker = this.#worker;
    return new Promise<Answer>((resolve, reject) => {
      worker.removeAllListeners();
      worker.on('message', (message: SyncMessage) => {
        if ('answer' in message) resolve(message.answer as Answer);
        else if ('failure' in message) reject(errorOf(message.failure));
        else if ('progress' in message) report?.(message.progress);
        else logger[message.line.level](message.line.text);
      });
      worker.on('error', reject);
      worker.on('exit', (code) => reject(toldAs('work-ended', `The thread for DJ libraries ended with code ${code}`)));
      worker.postMessage(request);
    });
  }
}
