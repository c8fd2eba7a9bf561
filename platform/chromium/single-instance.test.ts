/*
 * Tests how the lock on a data folder passes between processes and who may speak to its holder.
 * Some holders are real child processes, run from a bundle built beforehand, because they have to
 * be killed or halted; others are instances within the test's own process. The tests share one
 * folder, so each has to leave the lock released or its holder dead for the next.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'esbuild';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { SingleInstance } from './single-instance';

/** It can neither halt a process nor keep a folder from others in this way. */
const isWindows = process.platform === 'win32';

let folder: string;
/**
 * The bundled HOLDER script; the process id in its name keeps parallel runs apart.
 */
let program: string;

/** A process that only this test starts: it asks for the lock, says whether it got it, and keeps it. */
const HOLDER = `
  import { SingleInstance } from './platform/chromium/single-instance';
  const instance = new SingleInstance(process.argv[2]!, () => true);
  console.log(await instance.request([]));
  setInterval(() => undefined, 1000);
`;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-instance-'));
  // Beside the sources, where it finds the packages.
  program = join(import.meta.dirname, '..', '..', 'dist', `holder-${process.pid}.mjs`);
  // The script has no file of its own, so resolveDir gives its relative import a place to start
  // from.
  const stdin = { contents: HOLDER, resolveDir: join(import.meta.dirname, '..', '..'), loader: 'ts' } as const;
  await build({ stdin, bundle: true, platform: 'node', format: 'esm', packages: 'external', outfile: program });
});
afterAll(() => {
  rmSync(folder, { recursive: true });
  rmSync(program);
});

/**
 * The holder prints only after its request has settled, so the first output tells whether it has
 * the lock.
 */
async function startHolder(): Promise<{ holder: ChildProcess; hasLock: boolean }> {
  const holder = spawn(process.execPath, [program, folder], { stdio: ['ignore', 'pipe', 'inherit'] });
  const [answer] = await once(holder.stdout as NodeJS.ReadableStream, 'data');
  return { holder, hasLock: String(answer).trim() === 'true' };
}

describe('one process at a time on a data folder', () => {
  it('passes to the next start when its holder was killed', async () => {
    const { holder, hasLock } = await startHolder();
    expect(hasLock).toBe(true);
    holder.kill('SIGKILL');
    // Waiting for the exit makes sure that the next request meets a dead holder, not a dying one.
    await once(holder, 'exit');

    const heard: string[][] = [];
    // push returns the new length, so the listener notes the command line and answers true.
    const next = new SingleInstance(folder, (commandLine) => heard.push(commandLine) > 0);
    expect(await next.request(['first'])).toBe(true);

    const third = await startHolder();
    expect(third.hasLock).toBe(false);
    third.holder.kill();
    // One entry, the empty command line of the third start. The instance does not hear its own
    // 'first'.
    expect(heard).toEqual([[]]);
    next.release();
  });

  it('passes to a start that came while its holder was about to end', async () => {
    // Answers false, as ChromiumProcess does while it is quitting.
    const first = new SingleInstance(folder, () => false);
    await first.request([]);
    const next = new SingleInstance(folder, () => true);
    // Not awaited yet: the release that it waits for is scheduled on the next line.
    const isNext = next.request([]);
    setTimeout(() => first.release(), 300);
    expect(await isNext).toBe(true);
    next.release();
  });

  it.skipIf(isWindows)('passes on from a holder that hangs, and then dies', async () => {
    const { holder } = await startHolder();
    // A stopped process still exists but answers nothing. SIGKILL ends it even in that state.
    holder.kill('SIGSTOP');
    const next = new SingleInstance(folder, () => true);
    const isNext = next.request([]);
    setTimeout(() => holder.kill('SIGKILL'), 300);
    expect(await isNext).toBe(true);
    next.release();
  });

  it('listens only to those who can read the data folder, and to nobody else for long', async () => {
    const heard: string[][] = [];
    const instance = new SingleInstance(folder, (commandLine) => heard.push(commandLine) > 0);
    await instance.request([]);
    const { port } = JSON.parse(readFileSync(join(folder, 'instance.json'), 'utf8')) as { port: number };
    // The first stranger sends a command line and hangs up. The second keeps writing and does not
    // end by itself, so its close event depends on the instance ending the connection.
    for (const isEndless of [false, true]) {
      const stranger = connect(port, '127.0.0.1', () => {
        if (!isEndless) stranger.end('["harbenlow://x"]');
      });
      // The timer is not cleared, and unref keeps it from holding up the end of the process.
      if (isEndless) setInterval(() => stranger.write('x'.repeat(100_000)), 10).unref();
      // A connection cut while writing can raise an error, which would be thrown without a
      // listener. resume discards incoming data so that the socket can reach its close.
      stranger.on('error', () => undefined).resume();
      await new Promise((resolve) => stranger.once('close', resolve));
    }
    expect(heard).toEqual([]);
    // The mask drops the file type bits and leaves the access rights: 0o40700 becomes 0o700.
    if (!isWindows) expect(statSync(folder).mode & 0o777).toBe(0o700);
    instance.release();
  });
});
