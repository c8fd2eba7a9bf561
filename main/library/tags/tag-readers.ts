import { stat } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';
import { builtFile } from '../../built-file';
import { logger } from '../../logger';
import type { FileReading, TrackFile } from './file-reading';
import { fallbackTags } from './track-tags';

/** What a thread sends: the reading of its oldest file, or a line for the log. */
export type ReaderMessage = { reading: FileReading } | { level: 'debug' | 'warn'; text: string };

interface Job {
  file: TrackFile;
  resolve(reading: FileReading): void;
}

const MOST_THREADS = 8;
/** Files handed to a thread ahead of time, so that it has work while its answers are stored. */
const AHEAD = 8;
const IDLE_LIMIT = 10_000;

/** Reads audio files on threads of their own, several at once. The threads end when there is nothing to read. */
export class TagReaders {
  private threads: ReaderThread[] = [];
  private readonly waiting: Job[] = [];
  private isClosed = false;

  constructor(
    private readonly timeLimit = 120_000,
    private readonly size = Math.min(MOST_THREADS, Math.max(1, availableParallelism() - 1)),
  ) {}

  /** Never fails: the reading tells what became of the file. */
  read(file: TrackFile): Promise<FileReading> {
    return new Promise((resolve) => {
      this.waiting.push({ file, resolve });
      this.handOut();
    });
  }

  /** For good. Files that are still waiting count as out of reach. */
  async close(): Promise<void> {
    this.isClosed = true;
    await Promise.all(this.threads.map((thread) => thread.end()));
    for (const { resolve } of this.waiting.splice(0)) resolve({ state: 'unreachable' });
  }

  private handOut(): void {
    while (this.waiting.length > 0 && !this.isClosed) {
      const thread = this.freeThread();
      const job = thread && this.waiting.shift();
      if (!job) return;
      thread.take(job);
    }
  }

  /** The one with the least to do, or a new one while all are busy. */
  private freeThread(): ReaderThread | undefined {
    const [idlest] = this.threads.toSorted((one, other) => one.jobs.length - other.jobs.length);
    if (idlest && (idlest.jobs.length === 0 || this.threads.length >= this.size))
      return idlest.jobs.length < AHEAD ? idlest : undefined;
    const thread = new ReaderThread(this.timeLimit, {
      onAnswer: () => this.handOut(),
      onEnd: (unread) => {
        this.threads = this.threads.filter((other) => other !== thread);
        this.waiting.unshift(...unread);
        this.handOut();
      },
    });
    this.threads.push(thread);
    return thread;
  }
}

class ReaderThread {
  /** Oldest first: the thread is reading the first one. */
  jobs: Job[] = [];
  private readonly worker = new Worker(builtFile('workers/tag-reader.js'));
  private timer: NodeJS.Timeout | undefined;
  private hasEnded = false;

  constructor(
    private readonly timeLimit: number,
    private readonly events: { onAnswer(): void; onEnd(unread: Job[]): void },
  ) {
    this.worker.on('message', (message: ReaderMessage) => this.receive(message));
    this.worker.on('error', (error) => this.giveUpFile(String(error)));
    this.worker.on('exit', (code) => this.giveUpFile(`Tag reader exited with code ${code}`));
  }

  take(job: Job): void {
    this.jobs.push(job);
    this.worker.postMessage(job.file);
    if (this.jobs.length === 1) this.watch();
  }

  async end(): Promise<void> {
    if (this.hasEnded) return;
    this.hasEnded = true;
    clearTimeout(this.timer);
    this.events.onEnd(this.jobs);
    await this.worker.terminate();
  }

  private receive(message: ReaderMessage): void {
    if ('level' in message) {
      logger[message.level](message.text);
      return;
    }
    if (this.hasEnded) return;
    this.jobs.shift()?.resolve(message.reading);
    this.watch();
    this.events.onAnswer();
  }

  /** A file on a slow or dying drive must not stop the others; a thread without work is not kept. */
  private watch(): void {
    clearTimeout(this.timer);
    const [job] = this.jobs;
    const onTime = () => {
      if (!job) return void this.end();
      logger.warn(`⏱️ [TIMEOUT] Metadata extraction timed out for: ${job.file.filePath}`);
      this.giveUpFile(`Metadata extraction timed out after ${this.timeLimit}ms`);
    };
    this.timer = setTimeout(onTime, job ? this.timeLimit : IDLE_LIMIT).unref();
  }

  /** Ends the thread together with the file that it is reading. The files behind it go to another thread. */
  private giveUpFile(error: string): void {
    if (this.hasEnded) return;
    const job = this.jobs.shift();
    if (job) void unreadable(job.file, error).then(job.resolve);
    void this.end();
  }
}

async function unreadable({ filePath }: TrackFile, error: string): Promise<FileReading> {
  const status = await stat(filePath).catch(() => undefined);
  return { state: 'unreadable', fileModifiedAt: status?.mtime, tags: fallbackTags(filePath), error };
}
