// Runs a tool written in TypeScript: `node tools/run.mjs <file> [arguments]`.
import { resolve } from 'node:path';
import { runnerImport } from 'vite';

process.argv.splice(1, 1);
await runnerImport(resolve(process.argv[1]), { root: resolve(import.meta.dirname, '..') });
