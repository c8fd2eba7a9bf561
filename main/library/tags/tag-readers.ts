import { stat } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';
import { builtFile } from '../../built-file';
import type { Drive } from '../../files/drive';
import { askDrive, findDriveOf } from '../../files/drive-calls';
import { logger } from '../../logger';
import type { FileReading, TrackFile } from './file-reading';
import { fallbackTags } from './track-tags';

/** Where a thread counts the files that it has read, so that one that hangs can be told from many that are slow. */
export interface ReaderStartData {
  filesRead: Int32Array<SharedArrayBuffer>;
}

/** What a thread sends: the readings of a load of files, in their order, or a line for the log. */
export type ReaderMessage = { readings: FileReading[] } | { level: 'debug' | 'warn'; text: string };

interface Job {
  file: TrackFile;
  resolve(reading: FileReading): void;
  /** Its drive has stopped answering. */
  isGivenUp?: boolean;
}

const MOST_THREADS = 8;
/** A message costs as much as reading a small file, so files travel in loads. */
const LARGEST_LOAD = 16;
/** Enough for the time in which the main process stores a batch and hands out nothing. */
const LOADS_AHEAD = 6;
/** Each takes some 40 MB, which the sync that follows a scan needs as well. */
const IDLE_LIMIT_MS = 1000;
const TIME_LIMIT_MS = 120_000;

/** Reads audio files on threads of their own, several at once. The threads end when there is nothing to read. */
export class TagReaders {
  readonly #timeLimitMs: number;
  readonly #size: number;
  #threads: ReaderThread[] = [];
  #waiting: Job[] = [];
  #isClosed = false;

  constructor(timeLimitMs = TIME_LIMIT_MS, size = Math.min(MOST_THREADS, Math.max(1, availableParallelism() - 1))) {
    this.#timeLimitMs = timeLimitMs;
    this.#size = size;
  }

  /** Never fails: the reading tells what became of the file. */
  async read(file: TrackFile): Promise<FileReading> {
    const drive = await findDriveOf(file.folderPath);
    return drive ? this.#readFrom(drive, file) : new Promise((resolve) => this.#add({ file, resolve }));
  }

  async #readFrom(drive: Drive, file: TrackFile): Promise<FileReading> {
    let job: Job | undefined;
    const read = () =>
      new Promise<FileReading>((resolve) => {
        job = { file, resolve };
        this.#add(job);
      });
    try {
      return await drive.unlessSilent(read);
    } catch {
      if (job) job.isGivenUp = true;
      // All files of the drive are given up at the same time.
      setImmediate(() => this.#leaveSilentDrive());
      return { state: 'unreachable' };
    }
  }

  #add(job: Job): void {
    // What is asked for in one go is handed out in one go.
    if (this.#waiting.length === 0) queueMicrotask(() => this.#handOut());
    this.#waiting.push(job);
  }

  /** The threads that hang with a drive are left alone with it. What else they had to read goes to others. */
  #leaveSilentDrive(): void {
    this.#waiting = this.#waiting.filter(({ isGivenUp }) => !isGivenUp);
    const hanging = this.#threads.filter(({ loads }) => loads.flat().some(({ isGivenUp }) => isGivenUp));
    for (const thread of hanging) void thread.end();
  }

  /** For good. Files that are still waiting count as out of reach. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.all(this.#threads.map((thread) => thread.end()));
    for (const { resolve } of this.#waiting.splice(0)) resolve({ state: 'unreachable' });
  }

  #handOut(): void {
    const load = Math.min(LARGEST_LOAD, Math.ceil(this.#waiting.length / (this.#size * LOADS_AHEAD)));
    while (this.#waiting.length > 0 && !this.#isClosed) {
      const thread = this.#freeThread();
      if (!thread) return;
      thread.take(this.#waiting.splice(0, load));
    }
  }

  /** The one with the least to do, or a new one while all are busy. */
  #freeThread(): ReaderThread | undefined {
    const [idlest] = this.#threads.toSorted((one, other) => one.loads.length - other.loads.length);
    if (idlest && (idlest.loads.length === 0 || this.#threads.length >= this.#size))
      return idlest.loads.length < LOADS_AHEAD ? idlest : undefined;
    const thread = new ReaderThread(this.#timeLimitMs, {
      onAnswer: () => this.#handOut(),
      onEnd: (unread) => {
        this.#threads = this.#threads.filter((other) => other !== thread);
        this.#waiting.unshift(...unread.filter(({ isGivenUp }) => !isGivenUp));
        this.#handOut();
      },
    });
    this.#threads.push(thread);
    return thread;
  }
}

interface ReaderEvents {
  onAnswer(): void;
  onEnd(unread: Job[]): void;
}

class ReaderThread {
  readonly #timeLimitMs: number;
  readonly #events: ReaderEvents;
  /** Oldest first: the thread is reading the first one. */
  loads: Job[][] = [];
  readonly #filesRead = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT));
  /** How many files it had read when it began with its first load, and when it was last looked at. */
  #before = 0;
  #seen = 0;
  #seenAt = Date.now();
  readonly #worker = new Worker(builtFile('workers/tag-reader.js'), {
    workerData: { filesRead: this.#filesRead } satisfies ReaderStartData,
  });
  readonly #watch: NodeJS.Timeout;
  #hasEnded = false;

  constructor(timeLimitMs: number, events: ReaderEvents) {
    this.#timeLimitMs = timeLimitMs;
    this.#events = events;
    this.#worker.on('message', (message: ReaderMessage) => this.#receive(message));
    this.#worker.on('error', (error) => this.#giveUpFile(String(error)));
    this.#worker.on('exit', (code) => this.#giveUpFile(`Tag reader exited with code ${code}`));
    this.#watch = setInterval(() => this.#look(), Math.min(timeLimitMs, IDLE_LIMIT_MS) / 4).unref();
  }

  take(load: Job[]): void {
    if (this.loads.length === 0) this.#seenAt = Date.now();
    this.loads.push(load);
    this.#worker.postMessage(load.map(({ file }) => file));
  }

  async end(): Promise<void> {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    clearInterval(this.#watch);
    this.#events.onEnd(this.loads.flat());
    await this.#worker.terminate();
  }

  #receive(message: ReaderMessage): void {
    if ('level' in message) {
      logger[message.level](message.text);
      return;
    }
    if (this.#hasEnded) return;
    const load = this.loads.shift() ?? [];
    this.#before += load.length;
    for (const [index, { resolve }] of load.entries()) resolve(message.readings[index] ?? { state: 'unreachable' });
    this.#events.onAnswer();
  }

  /** A file on a slow or dying drive must not stop the others; a thread without work is not kept. */
  #look(): void {
    const [filesRead = 0] = this.#filesRead;
    if (filesRead !== this.#seen) {
      this.#seen = filesRead;
      this.#seenAt = Date.now();
    }
    const still = Date.now() - this.#seenAt;
    if (this.loads.length === 0 && still >= IDLE_LIMIT_MS) void this.end();
    if (this.loads.length > 0 && still >= this.#timeLimitMs)
      this.#giveUpFile(`Metadata extraction timed out after ${this.#timeLimitMs}ms`);
  }

  /** Ends the thread together with the file that it is reading. All others go to another thread. */
  #giveUpFile(error: string): void {
    if (this.#hasEnded) return;
    const [filesRead = 0] = this.#filesRead;
    const [job] = this.loads[0]?.splice(filesRead - this.#before, 1) ?? [];
    if (job) {
      logger.warn(`⏱️ ${error}: ${job.file.filePath}`);
      void unreadable(job.file, error).then(job.resolve);
    }
    void this.end();
  }
}

async function unreadable({ filePath }: TrackFile, error: string): Promise<FileReading> {
  const status = await askDrive(filePath, () => stat(filePath)).catch(() => undefined);
  return { state: 'unreadable', fileModifiedAt: status?.mtime, tags: fallbackTags(filePath), error };
}
