// Brings a fresh machine to the point where the application builds and runs. Uses nothing but Node itself.
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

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
  run('npm', [existsSync(join(root, 'node_modules')) ? 'install' : 'ci']);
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

export function isOnPath(command) {
  const { status } = spawnSync(process.platform === 'win32' ? 'where' : 'which', [command], { stdio: 'ignore' });
  return status === 0;
}

export function run(command, args, environment = {}) {
  execFileSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...environment },
    shell: process.platform === 'win32',
  });
}
