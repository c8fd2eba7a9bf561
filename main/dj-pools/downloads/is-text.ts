import { open } from 'node:fs/promises';

const BEGINNING = 1024;

/**
 * Whether a file holds a text, or nothing. Sites send one under the name of the song when a limit is reached or an account
 * has ended. Every sound and video has bytes near its start that no text has.
 */
export async function isText(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(BEGINNING), 0, BEGINNING, 0);
    return !buffer.subarray(0, bytesRead).some((byte) => byte < 0x20 && ![0x09, 0x0a, 0x0c, 0x0d].includes(byte));
  } finally {
    await file.close();
  }
}
