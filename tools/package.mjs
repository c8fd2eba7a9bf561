// `npm run package`: makes a release for the system that it runs on, and the file with which the update feed tells of it.
import { execFileSync } from 'node:child_process';
import { createHash, createPrivateKey, sign } from 'node:crypto';
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { installPackages, root, run } from './set-up.mjs';

installPackages();
const { buildAll } = await import('./build.mjs');
await buildAll();

/** The database driver and the way to the system's store for secrets are no part of the bundle, nor what they load. */
const keyring = readdirSync(join(root, 'node_modules', '@napi-rs')).filter((name) => name.startsWith('keyring'));
const COMPILED = [
  'better-sqlite3',
  'bindings',
  'file-uri-to-path',
  ...keyring.map((name) => join('@napi-rs', name)),
].map((name) => join('node_modules', name));

const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
const system = `${process.platform}-${process.arch}`;
const release = join(root, 'release');
const application = join(release, 'Harbenlow');
const versionFolder = join(application, 'versions', version);
const launcher = process.platform === 'win32' ? 'Harbenlow.cmd' : 'Harbenlow';

if (process.platform === 'darwin') checkNode();
rmSync(release, { recursive: true, force: true });
mkdirSync(versionFolder, { recursive: true });
cpSync(join(root, 'tools', 'package', launcher), join(application, launcher));
if (process.platform === 'win32')
  cpSync(join(root, 'tools', 'package', 'start-hidden.cjs'), join(versionFolder, 'start-hidden.cjs'));
writeFileSync(join(application, 'current'), `${version}\n`);
cpSync(process.execPath, join(versionFolder, basename(process.execPath)));
for (const part of ['package.json', 'dist/main', 'dist/build', ...COMPILED]) copyPart(part);
// The program that listens to songs, where somebody has put one for this system.
const fpcalc = join(root, 'resources', 'fpcalc', process.platform === 'darwin' ? 'darwin-universal' : system);
if (existsSync(fpcalc)) cpSync(fpcalc, join(versionFolder, 'fpcalc'), { recursive: true });

const file = `Harbenlow-${version}-${system}.tar.gz`;
// Relative, since the shell of Windows ends a path at its first blank.
run('tar', ['-czf', `release/${file}`, '-C', 'release', 'Harbenlow']);
console.log(`${join('release', file)}: ${Math.round(statSync(join(release, file)).size / 1e6)} MB`);
announce();

/** The Node.js of Homebrew needs libraries which no other Mac has at the same place. */
function checkNode() {
  const libraries = execFileSync('otool', ['-L', process.execPath], { encoding: 'utf8' }).split('\n').slice(1);
  const foreign = libraries.map((line) => line.trim()).filter((line) => line && !/^\/(usr\/lib|System)\//.test(line));
  if (foreign.length === 0) return;
  console.error(
    `This Node.js runs on no other Mac, since it needs ${foreign[0]}. Package with the one from nodejs.org.`,
  );
  process.exit(1);
}

/** Without what only its makers need: source maps, and the sources and leftovers of the compiled part. */
function copyPart(part) {
  const isNeeded = (path) => !/\.(map|a|o)$|better-sqlite3.(deps|src)$|obj(\.target)?$/.test(path);
  cpSync(join(root, part), join(versionFolder, part), { recursive: true, filter: isNeeded });
}

/** What the update feed serves beside the archive, signed with the key in `HARBENLOW_SIGNING_KEY`. */
function announce() {
  const keyFile = process.env.HARBENLOW_SIGNING_KEY;
  if (!keyFile) {
    console.log('No HARBENLOW_SIGNING_KEY is set: the update feed cannot offer this release.');
    return;
  }
  const archive = readFileSync(join(release, file));
  const sha256 = createHash('sha256').update(archive).digest('hex');
  const details = { version, releaseDate: new Date().toISOString(), system, file, size: archive.length, sha256 };
  const text = JSON.stringify(details);
  const signature = sign(null, Buffer.from(text), createPrivateKey(readFileSync(keyFile))).toString('base64');
  writeFileSync(join(release, `latest-${system}.json`), JSON.stringify({ release: text, signature }));
}
