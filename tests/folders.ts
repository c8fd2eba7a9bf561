import { existsSync, mkdtempSync, statSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { builtFile } from '../main/built-file';

const OTHER_DEVICE = '/dev/shm';

/** The application touches no file below the system's own folders, and there the sources may lie on a build server. */
const OF_SYSTEM = /^\/(private|tmp|usr|var)\//;
const ownBuild = builtFile('..');
const place = [ownBuild, homedir(), OTHER_DEVICE].find((folder) => !OF_SYSTEM.test(folder)) ?? ownBuild;

/** A folder as users have them. */
export function makeUserFolder(): string {
  return mkdtempSync(join(place, 'harbenlow-user-'));
}

/** A folder on another device than the one above; none on systems that have no such place. */
export function makeFolderOnOtherDevice(): string | undefined {
  const isThere = existsSync(OTHER_DEVICE) && statSync(OTHER_DEVICE).dev !== statSync(place).dev;
  return isThere ? mkdtempSync(join(OTHER_DEVICE, 'harbenlow-')) : undefined;
}

/**
 * Also while the last processes of a browser still write to it. Where a file is new since the first try, `rmSync` fails
 * however often it is repeated.
 */
export const removeFolder = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 5 });
