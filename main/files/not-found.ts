import { lstat } from 'node:fs/promises';

/** Whether a failure says that there is no such file. Any other failure only says that it could not be asked for. */
export function isNotFound(error: unknown): boolean {
  return ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');
}

/** Whether something stands at a path, be it a broken link. Fails when that cannot be told. */
export async function exists(path: string): Promise<boolean> {
  try {
    await lstat(path);
    return true;
  } catch (error) {
    if (isNotFound(error)) return false;
    throw error;
  }
}
