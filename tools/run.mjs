// Runs a tool written in TypeScript on the built application: `node tools/run.mjs <file> [arguments]`.
import { resolve } from 'node:path';
import { installPackages, installPrograms, root, toTest } from './set-up.mjs';
import { ensureDisplay } from './virtual-display.mjs';

installPackages();
installPrograms(toTest);
const { buildIfChanged } = await import('./build.mjs');
await buildIfChanged();
await ensureDisplay();

const { runnerImport } = await import('vite');
process.argv.splice(1, 1);
await runnerImport(resolve(process.argv[1]), { root });
