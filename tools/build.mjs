// Builds the application: the main process with its workers and page scripts, and the window's pages.
import { existsSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { basename, join, relative } from 'node:path';
import { build as bundle } from 'esbuild';
import { build as buildPages, loadEnv } from 'vite';
import { root } from './set-up.mjs';

const SOURCES = ['common', 'platform', 'bridge', 'main', 'workers', 'audio-engine', 'ui', 'assets', 'tools'];
const dist = join(root, 'dist');
const STAMP = '.built';

/** The main process, its worker threads and the scripts that run before a page. Takes a fraction of a second. */
export async function buildMain(folder = dist, { isDevelopment = false } = {}) {
  // The next start needs a build without the developers' tools.
  if (isDevelopment) rmSync(join(folder, STAMP), { force: true });
  const output = join(folder, 'main');
  const shared = { absWorkingDir: root, bundle: true, sourcemap: true, logLevel: 'warning' };
  await Promise.all([
    bundle({
      ...shared,
      entryPoints: { entry: 'main/entry.ts', ...workers() },
      outdir: output,
      format: 'esm',
      platform: 'node',
      target: 'node20',
      // One file is read three times as fast as a thousand. These are compiled parts.
      external: ['better-sqlite3', '@napi-rs/keyring'],
      banner: {
        js: "import { createRequire as requireFrom } from 'node:module'; const require = requireFrom(import.meta.url);",
      },
      define: { 'import.meta.env': settings(), ...developmentFlag(isDevelopment) },
    }),
    bundle({
      ...shared,
      entryPoints: { bridge: 'bridge/bridge.ts', 'shell-page': 'platform/chromium/page/page.ts' },
      outdir: output,
      format: 'iife',
      target: 'chrome120',
    }),
    bundle({
      ...shared,
      entryPoints: ['audio-engine/bridge.ts', 'audio-engine/engine.ts', 'audio-engine/index.html'],
      loader: { '.html': 'copy' },
      outdir: join(output, 'audio-engine'),
      format: 'iife',
      target: 'chrome120',
    }),
    cp(join(root, 'assets'), join(output, 'assets'), { recursive: true }),
  ]);
}

/** A development build holds the tools that teach the application a record pool. */
export async function buildAll(folder = dist, { isDevelopment = false } = {}) {
  const start = new Date();
  const define = developmentFlag(isDevelopment);
  const pages = { root, logLevel: 'warn', define, build: { outDir: join(folder, 'build') } };
  await Promise.all([buildMain(folder, { isDevelopment }), buildPages(pages)]);
  const stamp = join(folder, STAMP);
  writeFileSync(stamp, settings());
  // A source that was saved in the meantime is newer than this build.
  utimesSync(stamp, start, start);
}

/** Builds only when a source or a setting is another than in the last build. */
export async function buildIfChanged(folder = dist) {
  const stamp = join(folder, STAMP);
  const files = ['package-lock.json', 'vite.config.ts', 'index.html', ...SOURCES.flatMap(filesBelow)];
  const isCurrent =
    existsSync(stamp) &&
    readFileSync(stamp, 'utf8') === settings() &&
    files.every((file) => statSync(join(root, file)).mtimeMs <= statSync(stamp).mtimeMs);
  if (isCurrent) return;
  console.log('Building…');
  await buildAll(folder);
}

const developmentFlag = (isDevelopment) => ({ 'import.meta.env.DEV': String(isDevelopment) });

/** Settings reach the main process and the window under the same names. */
function settings() {
  return JSON.stringify(loadEnv('production', root, 'VITE_'));
}

/** Every file that stands directly in `workers` is a thread's entry, but for its tests. */
function workers() {
  const names = filesBelow('workers')
    .slice(1)
    .map((file) => relative('workers', file))
    .filter((name) => /^[^./]+\.ts$/.test(name))
    .map((name) => basename(name, '.ts'));
  return Object.fromEntries(names.map((name) => [`workers/${name}`, `workers/${name}.ts`]));
}

/** A folder counts too: its time tells of files that were removed. */
function filesBelow(folder) {
  if (!existsSync(join(root, folder))) return [];
  return [folder, ...readdirSync(join(root, folder), { recursive: true }).map((name) => join(folder, name))];
}

if (process.argv[1] === import.meta.filename) await buildAll();
