import { existsSync, mkdirSync, mkdtempSync } from 'node:fs';
import { join } from 'node:path';

/** A folder as users have them: the application touches no file below the system's own, such as "/tmp". */
export function makeUserFolder(): string {
  const parent = join(import.meta.dirname, '..', 'dist', 'tests');
  mkdirSync(parent, { recursive: true });
  return mkdtempSync(join(parent, 'user-'));
}

/** A folder on another device than the one above; none on systems that have no such place. */
export function makeFolderOnOtherDevice(): string | undefined {
  return existsSync('/dev/shm') ? mkdtempSync('/dev/shm/harbenlow-') : undefined;
}
