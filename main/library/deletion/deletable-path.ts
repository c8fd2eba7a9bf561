import { homedir } from 'node:os';
import nativePath from 'node:path';
import { Refusal } from '../../../common/refusal';
import { DEVICE_NAME } from '../../files/device-names';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';

/** Nothing in these folders is the user's music, whatever a stored path says. */
const SYSTEM_FOLDERS = {
  posix: ['/System', '/Library', '/private', '/usr', '/bin', '/sbin', '/etc', '/var', '/tmp'],
  win32: ['C:\\Windows', 'C:\\Program Files', 'C:\\Program Files (x86)'],
};

/**
 * The path of a file that may be moved or removed. Fails for any other. Some systems keep the homes of their users below
 * "/var".
 */
export function sanitizePath(path: string, platform: NodeJS.Platform = process.platform, home = homedir()): string {
  const isWindows = platform === 'win32';
  const paths = isWindows ? nativePath.win32 : nativePath.posix;
  if (!path || path.includes('\0')) throw new Refusal('invalid-path');
  const absolute = paths.resolve(path);
  if (isWindows && absolute.startsWith('\\\\')) throw new Refusal('network-path');
  if (isWindows && DEVICE_NAME.test(absolute.slice(3).split('\\')[0] ?? '')) throw new Refusal('device-path');
  // The file systems of macOS and Windows take no notice of capitals.
  const isOfSystem = SYSTEM_FOLDERS[isWindows ? 'win32' : 'posix'].some((folder) =>
    isWithin(folder.toLowerCase(), absolute.toLowerCase(), paths),
  );
  if (isOfSystem && !isInHome(absolute, home, paths)) {
    logger.error(`Path validation failed - attempting to access system directory: ${path}`);
    throw new Refusal('system-folder');
  }
  return absolute;
}

/** Some users have none of their own, but the root of the system. */
function isInHome(path: string, home: string, paths: nativePath.PlatformPath): boolean {
  return paths.dirname(home) !== home && isWithin(home, path, paths);
}

/** A path that is stored absolute has no reason to climb. */
export function validateFilePath(path: string, platform?: NodeJS.Platform, home?: string): boolean {
  if (path.split(/[\\/]/).includes('..')) {
    logger.error(`Blocked potential path traversal attempt: ${path}`);
    return false;
  }
  try {
    sanitizePath(path, platform, home);
    return true;
  } catch (error) {
    logger.error('Error validating file path:', error);
    return false;
  }
}
