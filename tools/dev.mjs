// `npm run dev`: the developer's start. The page changes as you write, the application starts anew when its main
// process changes, and the debug bridge is open.
import { once } from 'node:events';
import { watch } from 'node:fs';
import { join } from 'node:path';
import { installPackages, installPrograms, root, toRun } from './set-up.mjs';

installPackages();
installPrograms(toRun);
const { createServer } = await import('vite');
const { buildMain } = await import('./build.mjs');
const { openApplication } = await import('./open-application.mjs');

const pages = await createServer({ root });
await pages.listen();
process.env.DEV_RENDERER_URL = pages.resolvedUrls.local[0];

let application;
let change;
await start();
for (const folder of ['main', 'workers', 'platform', 'bridge', 'audio-engine', 'common']) {
  watch(join(root, folder), { recursive: true }, (_event, file) => {
    // Tests stand beside what they try out, and are no part of it.
    if (file?.includes('.test')) return;
    clearTimeout(change);
    change = setTimeout(restart, 300);
  });
}

async function start() {
  await buildMain(undefined, { isDevelopment: true });
  application = await openApplication(process.argv.slice(2));
  application.on('exit', exit);
}

async function restart() {
  console.log('The main process has changed: starting anew.');
  application.off('exit', exit);
  const ended = application.exitCode === null ? once(application, 'exit') : undefined;
  application.kill();
  await ended;
  // A source with a mistake in it is told of; the next change tries again.
  await start().catch(() => {});
}

/** Who closes the window is done. */
function exit(code) {
  process.exit(code ?? 1);
}
