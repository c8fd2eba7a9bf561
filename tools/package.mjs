// `npm run package`: makes a release for the system that it runs on, and the file with which the update feed tells of it.
import { createHash, createPrivateKey, sign } from 'node:crypto';
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { installPackages, root, run } from './set-up.mjs';

installPackages();
const { buildAll } = await import('./build.mjs');
await buildAll();

const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
const system = `${process.platform}-${process.arch}`;
const release = join(root, 'release');
const application = join(release, 'Harbenlow');
const versionFolder = join(application, 'versions', version);
const launcher = process.platform === 'win32' ? 'Harbenlow.cmd' : 'Harbenlow';

rmSync(release, { recursive: true, force: true });
mkdirSync(versionFolder, { recursive: true });
cpSync(join(root, 'tools', 'package', launcher), join(application, launcher));
writeFileSync(join(application, 'current'), `${version}\n`);
cpSync(process.execPath, join(versionFolder, basename(process.execPath)));
for (const part of ['package.json', 'dist/main', 'dist/build', ...productionPackages()]) copyPart(part);

const file = `Harbenlow-${version}-${system}.tar.gz`;
run('tar', ['-czf', join(release, file), '-C', release, 'Harbenlow']);
console.log(`${join('release', file)}: ${Math.round(statSync(join(release, file)).size / 1e6)} MB`);
announce();

/** The packages that the main process loads at run time; everything else is in the build already. */
function productionPackages() {
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));
  return Object.keys(packages).filter((path) => path && !packages[path].dev && existsSync(join(root, path)));
}

/** Without what only its makers need: source maps, types, and the sources and leftovers of compiled parts. */
function copyPart(part) {
  const isNeeded = (path) =>
    !/\.(map|d\.[cm]?ts|md|a|o)$|better-sqlite3.(deps|src)$|obj(\.target)?$/.test(path) &&
    !path.slice(part.length + root.length + 1).includes('node_modules');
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
