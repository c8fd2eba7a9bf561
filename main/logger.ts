import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { desktopShell } from '../platform/desktop-shell';
import { localDate, localTime } from './local-time';

export type LogLevel = 'debug' | 'info' | 'warn' | 'error';
type LogObserver = (level: LogLevel, args: unknown[]) => void;
export interface LogLine {
  level: LogLevel;
  text: string;
}

const MAX_FILE_SIZE = 10 * 1024 * 1024;

const observers = new Set<LogObserver>();
/** Lines written before the log file is known; none once it is. */
let queue: { level: LogLevel; args: unknown[] }[] | undefined = [];
let initialization: Promise<void> | undefined;
let mainProcess: ((line: LogLine) => void) | undefined;
let fileSize = 0;

export const logger = {
  initialize: initializeLogger,
  info: (...args: unknown[]) => write('info', args),
  warn: (...args: unknown[]) => write('warn', args),
  error: (...args: unknown[]) => write('error', args),
  debug: (...args: unknown[]) => write('debug', args),
  /** A step of the start-up. */
  startup: (message: string, data?: unknown) => write('info', withDetail(`🚀 [STARTUP] ${message}`, data)),
  /** A failure that the application cannot go on with. It only writes: ending the process is the caller's. */
  fatal: (message: string, error?: unknown) => write('error', withDetail(`💀 [FATAL] ${message}`, error)),
  getLogPath: () => join(logger.getLogDir(), 'harbenlow.log'),
  getLogDir(): string {
    // A folder that cannot be made is reported to whoever awaits `initialize`; the path holds all the same.
    initializeLogger().catch(() => undefined);
    return logsFolder();
  },
  /** Sees every line on its way to the outputs. Yields the function that ends it. */
  observe(observer: LogObserver): () => void {
    observers.add(observer);
    return () => observers.delete(observer);
  },
  /** For a thread: the main process writes its lines. */
  handLinesTo(receiver: (line: LogLine) => void): void {
    mainProcess = receiver;
  },
};

function initializeLogger(): Promise<void> {
  initialization ??= new Promise((resolve) => {
    const folder = logsFolder();
    mkdirSync(folder, { recursive: true });
    fileSize = sizeOf(join(folder, 'harbenlow.log'));
    const waiting = queue ?? [];
    queue = undefined;
    write('info', [`📁 [LOGGER] Log files location: ${folder}`]);
    for (const { level, args } of waiting) write(level, args);
    resolve();
  });
  return initialization;
}

function logsFolder(): string {
  return join(desktopShell().process.userDataFolder, 'logs');
}

function withDetail(message: string, detail: unknown): unknown[] {
  return detail === undefined ? [message] : [message, detail];
}

function write(level: LogLevel, args: unknown[]): void {
  if (mainProcess) {
    mainProcess({ level, text: args.map(describe).join(' ') });
    return;
  }
  if (queue) {
    queue.push({ level, args });
    return;
  }
  for (const observer of observers) observer(level, args);
  const now = new Date();
  const text = args.map(describe).join(' ');
  const stamp = `${localDate(now)} ${localTime(now)}`;
  process.stdout.write(`[${stamp}.${String(now.getMilliseconds()).padStart(3, '0')}] [${level}] ${text}\n`);
  appendToFile(`[${stamp}] [${level}] ${text}\n`);
}

function appendToFile(line: string): void {
  const path = join(logsFolder(), 'harbenlow.log');
  if (fileSize > MAX_FILE_SIZE) {
    try {
      renameSync(path, join(logsFolder(), `harbenlow-${new Date().toISOString().replace(/[:.]/g, '-')}.log`));
      fileSize = 0;
    } catch (error) {
      console.error('Failed to archive log file:', error);
    }
  }
  try {
    appendFileSync(path, line);
    fileSize += Buffer.byteLength(line);
  } catch (error) {
    // A full disk must not take down whoever wanted to report something.
    console.error('Failed to write the log file:', error);
  }
}

function sizeOf(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.size ?? 0;
}

function describe(value: unknown): string {
  return typeof value === 'string' ? value : inspect(value, { depth: 4, breakLength: Number.POSITIVE_INFINITY });
}
