import { type ChildProcess, spawn } from 'node:child_process';
import { basename, join } from 'node:path';
import { buildSync } from 'esbuild';

const root = join(import.meta.dirname, '..');

/** Runs a source file in a process of its own, for a test that has to kill it. Its output and messages are the test's. */
export function startChild(source: string, ...args: string[]): ChildProcess {
  const script = join(root, 'dist', 'tests', `${basename(source, '.ts')}.mjs`);
  buildSync({
    entryPoints: [source],
    outfile: script,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    logLevel: 'warning',
  });
  return spawn(process.execPath, [script, ...args], { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
}

/** Waits until nothing is left of the process. */
export function endOf(child: ChildProcess): Promise<void> {
  return new Promise((resolve) => {
    child.once('exit', () => resolve());
  });
}
