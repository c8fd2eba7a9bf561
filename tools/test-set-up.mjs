// Runs once before the tests and once after them. Each run has a build of its own, since threads, page scripts and the
// application itself are started from their built files, and a place of its own for everything that tests put aside.
import { mkdirSync, mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildAll } from './build.mjs';
import { root } from './set-up.mjs';
import { ensureDisplay } from './virtual-display.mjs';

const folders = [];

export async function setup() {
  mkdirSync(join(root, 'dist'), { recursive: true });
  const build = makeFolder(join(root, 'dist', 'tests-'));
  const temporary = makeFolder(join(tmpdir(), 'harbenlow-tests-'));
  Object.assign(process.env, { HARBENLOW_BUILD: join(build, 'main'), TMPDIR: temporary, TEMP: temporary });
  await Promise.all([buildAll(build), ensureDisplay()]);
}

export async function teardown() {
  for (const folder of folders) await rm(folder, { recursive: true, force: true, maxRetries: 5 });
}

function makeFolder(start) {
  const folder = mkdtempSync(start);
  folders.push(folder);
  return folder;
}
