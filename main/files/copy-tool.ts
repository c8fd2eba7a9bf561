import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import type { Socket } from 'node:net';
import { createInterface } from 'node:readline';

const IDLE_LIMIT_MS = 30_000;

/**
 * Runs the system's `cp`. Each program that this process starts holds it up for long, since all of its memory has to be
 * mapped anew. So one small shell is kept, which starts them, several at once: a drive that hangs holds up no other.
 */
class CopyTool {
  #shell: ChildProcessWithoutNullStreams | undefined;
  readonly #waiting = new Map<string, (isDone: boolean) => void>();
  #count = 0;
  #idle: NodeJS.Timeout | undefined;

  /** False when it has failed. */
  run(options: string[]): Promise<boolean> {
    clearTimeout(this.#idle);
    const shell = this.#shell ?? this.#start();
    const name = String(++this.#count);
    const isDone = new Promise<boolean>((resolve) => this.#waiting.set(name, resolve));
    for (const part of partsOf(shell)) part.ref();
    shell.stdin.write(`{ /bin/cp ${options.map(quoted).join(' ')}; echo ${name} $?; } 2>/dev/null &\n`);
    return isDone;
  }

  #start(): ChildProcessWithoutNullStreams {
    const shell = spawn('/bin/sh');
    this.#shell = shell;
    createInterface(shell.stdout).on('line', (line) => {
      const [name = '', code] = line.split(' ');
      this.#waiting.get(name)?.(code === '0');
      this.#waiting.delete(name);
      if (this.#waiting.size === 0) this.#rest(shell);
    });
    const end = () => {
      if (this.#shell !== shell) return;
      this.#shell = undefined;
      for (const resolve of this.#waiting.values()) resolve(false);
      this.#waiting.clear();
    };
    shell.once('error', end).once('exit', end);
    // Whoever writes to a shell that has ended is told by its end.
    shell.stdin.on('error', end);
    return shell;
  }

  /** It keeps no process from ending. */
  #rest(shell: ChildProcessWithoutNullStreams): void {
    for (const part of partsOf(shell)) part.unref();
    this.#idle = setTimeout(() => shell.stdin.end(), IDLE_LIMIT_MS).unref();
  }
}

const partsOf = (shell: ChildProcessWithoutNullStreams) =>
  [shell, shell.stdin, shell.stdout, shell.stderr] as unknown as Pick<Socket, 'ref' | 'unref'>[];

/** Nothing within single quotes means anything to a shell but another one. */
const quoted = (text: string) => `'${text.replaceAll("'", `'\\''`)}'`;

export const copyTool = new CopyTool();
