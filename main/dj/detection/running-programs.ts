import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { logger } from '../../logger';

const LIMIT_MS = 5000;
const SAFE_NAME = /^[A-Za-z0-9\s\-_.]+$/;

/** Starts one of the system's process listers and yields what it prints. */
export type ListProcesses = (lister: string, args: string[]) => Promise<string>;

const run = promisify(execFile);
const listProcesses: ListProcesses = async (lister, args) => (await run(lister, args, { timeout: LIMIT_MS })).stdout;

/** Whether a program runs now. A lister that fails counts as one that has found nothing. */
export class RunningPrograms {
  readonly #platform: NodeJS.Platform;
  readonly #list: ListProcesses;

  constructor(platform: NodeJS.Platform, list: ListProcesses = listProcesses) {
    this.#platform = platform;
    this.#list = list;
  }

  async isSeratoRunning(): Promise<boolean> {
    if (this.#platform === 'darwin') return this.checkProcessRunningPattern('Serato DJ');
    if (this.#platform !== 'win32') return false;
    return (
      (await this.checkWindowsProcessRunning('Serato DJ Pro.exe')) ||
      (await this.checkWindowsProcessRunning('Serato DJ Lite.exe'))
    );
  }

  async isVirtualDJRunning(): Promise<boolean> {
    if (this.#platform === 'darwin') return this.checkProcessRunning('VirtualDJ');
    return this.#platform === 'win32' && this.checkWindowsProcessRunning('VirtualDJ.exe');
  }

  async checkProcessRunning(name: string): Promise<boolean> {
    return isValidProcessName(name, 'name') && this.#finds('pgrep', ['-x', name]);
  }

  /** Any process whose name contains it. */
  async checkProcessRunningPattern(name: string): Promise<boolean> {
    return isValidProcessName(name, 'name pattern') && this.#finds('pgrep', [name]);
  }

  async checkWindowsProcessRunning(name: string): Promise<boolean> {
    if (!isValidProcessName(name, 'name')) return false;
    return this.#finds('tasklist', ['/FI', `IMAGENAME eq ${name}`, '/NH'], name);
  }

  /** `pgrep` fails when there is no such process, `tasklist` only leaves it out. */
  #finds(lister: string, args: string[], name = ''): Promise<boolean> {
    return this.#list(lister, args).then(
      (output) => output.toLowerCase().includes(name.toLowerCase()),
      () => false,
    );
  }
}

function isValidProcessName(name: string, what = 'name'): boolean {
  if (SAFE_NAME.test(name)) return true;
  logger.warn(`Invalid process ${what} rejected: ${name}`);
  return false;
}
