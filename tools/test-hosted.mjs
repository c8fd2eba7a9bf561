// `npm run test:hosted`: takes the walk of `tests/accounts.test.ts` once more, with the client of the hosted accounts
// against its maker's emulator, which is installed on the first run.
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { installPackages, installPrograms, root, run, toRun } from './set-up.mjs';

const EMULATOR = 'firebase-tools@15.38.1';
const PROJECT = 'demo-harbenlow';
const folder = join(root, 'dist', 'hosted');
/**
 * Has no scheme, because the client's settings expect a bare host and port. The port must agree
 * with the one in `firebase.json` below.
 */
const emulator = '127.0.0.1:9199';
const cloud = 'http://localhost:9198';
/**
 * The server takes its port from here, and the cloud allows just this origin, so the two cannot
 * drift apart.
 */
const pages = 'http://localhost:9197';

installPackages();
installPrograms(toRun);
mkdirSync(folder, { recursive: true });
// Looks only for the folder, not the version. After a change to `EMULATOR`, the installed one
// stays in use until `dist/hosted` is removed.
if (!existsSync(join(folder, 'node_modules', 'firebase-tools'))) {
  run('npm', ['install', '--prefix', folder, '--no-audit', '--no-fund', '--ignore-scripts', EMULATOR]);
}
writeFileSync(
  join(folder, 'firebase.json'),
  JSON.stringify({ emulators: { auth: { host: '127.0.0.1', port: 9199 }, ui: { enabled: false } } }),
);

// Must be set before the pages are built, because Vite puts the `VITE_` variables into them at
// that time.
Object.assign(process.env, {
  VITE_FIREBASE_API_KEY: 'emulated',
  VITE_FIREBASE_PROJECT_ID: PROJECT,
  VITE_FIREBASE_AUTH_DOMAIN: `${PROJECT}.example`,
  VITE_API_URL: cloud,
});
// Both servers run in this process and must be listening before the tests start. They would also
// keep it alive afterwards, hence the explicit exit at the end of the run.
await Promise.all([servePages(), serveCloud()]);

const firebase = join(folder, 'node_modules', '.bin', 'firebase');
const args = ['emulators:exec', '--only', 'auth', '--project', PROJECT, '--config', join(folder, 'firebase.json')];
// `emulators:exec` starts the emulator, runs the tests and stops it again, passing on their exit
// code. The code is null if a signal ended it, which counts as a failure.
spawn(firebase, [...args, 'npx vitest run tests/accounts.test.ts'], {
  cwd: root,
  stdio: 'inherit',
  env: {
    ...process.env,
    HOSTED_PAGES: pages,
    HOSTED_MAIL: `http://${emulator}/emulator/v1/projects/${PROJECT}/oobCodes`,
  },
}).on('exit', (code) => process.exit(code ?? 1));

/** The window's pages with the settings above. The hosted client looks for its emulator under this global name. */
async function servePages() {
  const { build, preview } = await import('vite');
  const defaults = `globalThis.__FIREBASE_DEFAULTS__ = { emulatorHosts: { auth: '${emulator}' } }`;
  const settings = {
    root,
    logLevel: 'warn',
    build: { outDir: join(folder, 'pages') },
    plugins: [
      {
        name: 'emulator',
        // Goes to the top of the head, so that the global is there before the client's script
        // looks for it.
        transformIndexHtml: () => [{ tag: 'script', children: defaults, injectTo: 'head-prepend' }],
      },
    ],
  };
  await build(settings);
  // With `strictPort`, a port in use is an error. Otherwise Vite would move to the next one, where
  // neither the tests nor the cloud expect the pages.
  await preview({ ...settings, preview: { port: Number(new URL(pages).port), strictPort: true } });
}

/** A cloud that keeps the profile of each user who shows the emulator's token. */
async function serveCloud() {
  const profiles = new Map();
  const headers = {
    'Access-Control-Allow-Origin': pages,
    'Access-Control-Allow-Headers': 'Authorization, Content-Type',
  };
  const server = createServer(async (request, response) => {
    const answer = (status, body) => response.writeHead(status, headers).end(body && JSON.stringify(body));
    if (request.method === 'OPTIONS') return answer(204);
    // A token has three parts with dots between them. The second holds the claims, whose `sub` is
    // the user's id.
    const [, claims] = request.headers.authorization?.split('.') ?? [];
    if (!claims) return answer(401);
    const { sub } = JSON.parse(Buffer.from(claims, 'base64url').toString());
    if (request.method === 'GET') return profiles.has(sub) ? answer(200, profiles.get(sub)) : answer(404);
    const changes = await text(request);
    // Only the fields that were sent change: a name sent first survives a later request with just
    // a city. An empty body changes nothing but still creates the profile, so the next GET answers
    // 200 instead of 404.
    profiles.set(sub, { ...profiles.get(sub), ...JSON.parse(changes || '{}') });
    return answer(200, profiles.get(sub));
  });
  await new Promise((resolve) => server.listen(Number(new URL(cloud).port), 'localhost', resolve));
}
