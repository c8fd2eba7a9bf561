import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { logger } from '../../logger';
import { isPackaged, versionFolder } from '../../release';

/** Started from the Finder, an application does not get the PATH that Homebrew has set. */
const HOMEBREW = process.platform === 'darwin' ? ['/opt/homebrew/bin', '/usr/local/bin'] : [];

/** The fingerprinting program that came with the application, or the one that the system has. */
export function findFpcalc(): string | null {
  const places = [ownPlace(), ...(process.env.PATH ?? '').split(delimiter).filter(Boolean), ...HOMEBREW];
  const name = process.platform === 'win32' ? 'fpcalc.exe' : 'fpcalc';
  const path = places.map((folder) => join(folder, name)).find(isProgram);
  if (path) logger.info(`🎵 fpcalc found at: ${path}`);
  else logger.warn(`⚠️ fpcalc not found. Tried ${ownPlace()} and the folders of the PATH`);
  return path ?? null;
}

function ownPlace(): string {
  if (isPackaged) return join(versionFolder, 'fpcalc');
  const system = process.platform === 'darwin' ? 'darwin-universal' : `${process.platform}-${process.arch}`;
  return join(versionFolder, 'resources', 'fpcalc', system);
}

function isProgram(path: string): boolean {
  if (!statSync(path, { throwIfNoEntry: false })?.isFile()) return false;
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    logger.warn(`fpcalc at ${path} is not executable`);
    return false;
  }
}
