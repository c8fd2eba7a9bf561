import { resolve } from 'node:path';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';

const SYSTEM_FOLDERS = [
  '/etc',
  '/usr/bin',
  '/usr/sbin',
  '/bin',
  '/sbin',
  '/boot',
  '/sys',
  '/proc',
  // On macOS, where /etc and /var are links.
  '/private/etc',
  '/private/var',
  '/System',
  '/Library/System',
  'C:\\Windows\\System32',
  'C:\\Windows\\SysWOW64',
  'C:\\Program Files',
  'C:\\Program Files (x86)',
].map((folder) => folder.toLowerCase());

/** The absolute path of a file that may be shown in the file manager, or undefined. */
export function openablePath(path: string): string | undefined {
  if (path.split(/[\\/]/).includes('..')) {
    logger.warn(`Blocked potential path traversal attempt: ${path}`);
    return undefined;
  }
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go.
  const cleaned = resolve(path.replace(/[\x00\x08\x0b\x0c\x0e-\x1f]/g, ''));
  if (SYSTEM_FOLDERS.some((folder) => isWithin(folder, cleaned.toLowerCase()))) {
    logger.warn(`Blocked access to system directory: ${cleaned}`);
    return undefined;
  }
  return cleaned;
}
