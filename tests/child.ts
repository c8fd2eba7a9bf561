import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { basename, dirname } from 'node:path';
import { buildSync } from 'esbuild';
import { builtFile } from '../main/built-file';

const built = new Set<string>();

/** Runs a source file in a process of its own, for a test that has to kill it. */
export function startChild(source: string, ...args: string[]): ChildProcess {
  // Test files in threads of one process may have programs of one name.
  const name = [basename(dirname(source)), basename(source, '.ts'), process.pid].join('-');
  const script = builtFile(`../${name}.mjs`);
  if (!built.has(script)) build(source, script);
  built.add(script);
  return spawn(process.execPath, [script, ...args], { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
}

function build(source: string, script: string): void {
  buildSync({
    entryPoints: [source],
    outfile: script,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    logLevel: 'warning',
  });
}

/** Waits until nothing is left of the process, and all that it has sent is here. */
export async function endOf(child: ChildProcess): Promise<void> {
  const isConnected = child.connected;
  await Promise.all([once(child, 'exit'), isConnected && once(child, 'disconnect')]);
}
