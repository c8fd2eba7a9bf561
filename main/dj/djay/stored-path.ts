import { logger } from '../../logger';
import type { SystemPlaces } from '../system-places';

const CLIMBING = /[/\\]\.\.[/\\$]|^\.\.[/\\]|[/\\]\.\.$/;
const SENSITIVE_FOLDERS = ['/etc', '/sys', '/proc', '/var/root', '/private/var/root'];

/** As it stands when the percent signs in it are no escapes. */
export function decodePercents(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** The path of a song from a file address or a path in djay's library. Fails when a song has no business there. */
export function resolveFilePath(stored: string, { path, platform }: Pick<SystemPlaces, 'path' | 'platform'>): string {
  const [, address] = /^file:\/\/(?:localhost)?(.*)$/s.exec(stored) ?? [];
  const plain = address === undefined ? stored : decodePercents(address);
  if (CLIMBING.test(plain)) {
    logger.warn(`Rejecting path traversal attempt in database file path: ${stored}`);
    throw new Error(`Path traversal detected: ${stored}`);
  }
  // In an address, a drive letter stands behind a slash.
  const resolved = path.normalize(platform === 'win32' ? plain.replace(/^\/(?=[a-z]:)/i, '') : plain);
  if (SENSITIVE_FOLDERS.some((folder) => resolved.startsWith(folder))) {
    logger.warn(`Rejecting access to sensitive path: ${stored}`);
    throw new Error(`Access to sensitive path rejected: ${stored}`);
  }
  return resolved;
}
