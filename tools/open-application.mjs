// Starts the built application as this terminal's own program.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { root } from './set-up.mjs';
import { ensureDisplay } from './virtual-display.mjs';

/** A DJ's large library needs more memory than Node may take by itself. */
const HEAP = '--max-old-space-size=4096';

/** Each drive that does not answer holds some of the threads that read files. They are counted before a script runs. */
const FILE_THREADS = { UV_THREADPOOL_SIZE: '32' };

/** What would end us is for the application, and we follow it. The terminal tells it by itself, the rest we pass on. */
export async function openApplication(args, { folder = join(root, 'dist'), isQuiet = false } = {}) {
  await ensureDisplay();
  const entry = join(folder, 'main', 'entry.js');
  const application = spawn(process.execPath, [HEAP, entry, ...args], {
    stdio: ['inherit', isQuiet ? 'ignore' : 'inherit', 'inherit'],
    env: { ...process.env, ...FILE_THREADS },
  });
  for (const signal of ['SIGINT', 'SIGHUP']) process.removeAllListeners(signal).on(signal, () => {});
  process.removeAllListeners('SIGTERM').on('SIGTERM', () => application.kill());
  return application;
}
