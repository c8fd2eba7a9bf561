// Brings a fresh machine to the point where the application builds and runs. Uses nothing but Node itself.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

if (!import.meta.dirname) {
  console.error(`Harbenlow needs Node.js 20.12 or newer. This is ${process.version}.`);
  process.exit(1);
}

export const root = join(import.meta.dirname, '..');

const BROWSERS = ['google-chrome', 'google-chrome-stable', 'chromium', 'chromium-browser', 'microsoft-edge'];

/** Installs the packages that `package-lock.json` names, unless they are there in just these versions. */
export function installPackages() {
  const installed = packagesIn(join(root, 'node_modules', '.package-lock.json'));
  const wanted = packagesIn(join(root, 'package-lock.json'));
  const isMissing = ([path, { version, optional }]) => path && !optional && installed[path]?.version !== version;
  if (!Object.entries(wanted).some(isMissing)) return;
  console.log('Installing packages…');
  // The first installation starts from nothing. A later one leaves alone what is right already.
  const command = existsSync(join(root, 'node_modules')) ? 'install' : 'ci';
  // Where the database driver cannot be had ready-made it is compiled, with the headers that came with Node.
  const headers = join(process.execPath, '..', '..');
  const environment = existsSync(join(headers, 'include', 'node')) ? { npm_config_nodedir: headers } : {};
  if (succeeds('npm', [command], environment)) return;
  installPrograms({ 'g++': ['g++'], make: ['make'], python3: ['python3'] });
  run('npm', [command], environment);
}

function packagesIn(lockFile) {
  return existsSync(lockFile) ? JSON.parse(readFileSync(lockFile, 'utf8')).packages : {};
}

/** Debian as root: installs the programs that are missing. Elsewhere the application says itself what it lacks. */
export function installPrograms(programs) {
  const missing = Object.entries(programs).filter(([, commands]) => !commands.some(isOnPath));
  if (missing.length === 0 || process.getuid?.() !== 0 || !isOnPath('apt-get')) return;
  const names = missing.map(([name]) => name);
  console.log(`Installing ${names.join(', ')}…`);
  run('apt-get', ['update', '-qq']);
  run('apt-get', ['install', '-y', '-qq', ...names], { DEBIAN_FRONTEND: 'noninteractive' });
}

export const toRun = { chromium: BROWSERS, xvfb: ['Xvfb'] };
export const toTest = { ...toRun, ffmpeg: ['ffmpeg'], 'libchromaprint-tools': ['fpcalc'] };

function isOnPath(command) {
  const { status } = spawnSync(process.platform === 'win32' ? 'where' : 'which', [command], { stdio: 'ignore' });
  return status === 0;
}

/** Runs a command that we cannot go on without. It has said itself why it failed. */
export function run(command, args, environment) {
  if (!succeeds(command, args, environment)) process.exit(1);
}

function succeeds(command, args, environment = {}) {
  const options = { cwd: root, stdio: 'inherit', env: { ...process.env, ...environment } };
  return spawnSync(command, args, { ...options, shell: process.platform === 'win32' }).status === 0;
}
