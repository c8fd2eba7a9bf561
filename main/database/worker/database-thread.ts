/*
 * Wraps one worker thread so that its messages become promises. Each request carries a number, its
 * caller waits in a map under that number, and the response with the same number settles it. Once
 * the thread fails or exits, all who still wait are rejected; nothing here starts it again.
 */
import { Worker } from 'node:worker_threads';
import { errorOf, toldAs } from '../../../common/failures';
import { logger } from '../../logger';
import type { OperationName, WorkerOperations, WorkerRequest, WorkerResponse, WorkerStartData } from './operations';

interface Caller {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** One thread, for as long as it lives, and those who wait for its answers. */
export class DatabaseThread {
  readonly #worker: Worker;
  readonly #callers = new Map<number, Caller>();
  #nextId = 1;
  #isAlive = true;

  constructor(script: string, startData: WorkerStartData) {
    this.#worker = new Worker(script, { workerData: startData });
    this.#worker.on('message', (response: WorkerResponse) => this.#settle(response));
    this.#worker.on('error', (error) => {
      logger.error('Database worker error:', error);
      this.#end(error instanceof Error ? error : new Error(String(error)));
    });
    // An uncaught error is followed by an exit. The first end has rejected the callers with the
    // real error and emptied the map, so the second finds nobody.
    this.#worker.on('exit', (code) => {
      if (code !== 0) logger.error(`Database worker exited with code ${code}`);
      this.#end(toldAs('work-ended', `Database worker exited with code ${code}`));
    });
  }

  get isAlive(): boolean {
    return this.#isAlive;
  }

  /** How many answers are outstanding. The thread gives them one after another. */
  get load(): number {
    return this.#callers.size;
  }

  /**
   * Call this only while `isAlive` is true: an ended thread answers nothing, so the promise would
   * stay open.
   */
  call<Name extends OperationName>(
    operation: Name,
    ...args: Parameters<WorkerOperations[Name]>
  ): Promise<ReturnType<WorkerOperations[Name]>> {
    const request: WorkerRequest<Name> = { id: this.#nextId++, operation, args };
    return new Promise((resolve, reject) => {
      this.#callers.set(request.id, { resolve: resolve as Caller['resolve'], reject });
      this.#worker.postMessage(request);
    });
  }

  #settle({ id, result, failure }: WorkerResponse): void {
    const caller = this.#callers.get(id);
    this.#callers.delete(id);
    // The error is rebuilt from plain data and given the stack from the worker, which shows where
    // it really failed.
    if (failure) caller?.reject(Object.assign(errorOf(failure), { stack: failure.stack }));
    else caller?.resolve(result);
  }

  #end(error: Error): void {
    this.#isAlive = false;
    for (const { reject } of this.#callers.values()) reject(error);
    this.#callers.clear();
  }
}
