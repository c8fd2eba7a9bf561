import nativePath, { type PlatformPath } from 'node:path';
import { logger } from '../../logger';

/** The file that a path in a database means. On other drives than the system's, it can begin at the drive's root. */
export function resolveStoredPath(stored: string, drive?: string, { join }: PlatformPath = nativePath): string {
  const isRelative = stored.startsWith('\\') && !stored.startsWith('\\\\');
  if (!drive || !isRelative) return stored;
  const names = stored.split('\\');
  if (!names.includes('..')) return join(drive, ...names);
  logger.warn(`Potential path traversal in database file path: ${stored}`);
  return stored;
}
