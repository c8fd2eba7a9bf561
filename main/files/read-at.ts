import type { FileHandle } from 'node:fs/promises';

/** Reads from a place in a file; gives less than was asked for at its end. */
export type ReadAt = (position: number, length: number) => Buffer | Promise<Buffer>;

/** Takes lengths that stand in the file itself: a damaged one asks for no more memory than the file can fill. */
export function readerOf(file: FileHandle): ReadAt {
  return async (position, length) => {
    const { size } = await file.stat();
    const bytes = Buffer.alloc(Math.max(0, Math.min(length, size - position)));
    for (let done = 0; done < bytes.length; ) {
      const { bytesRead } = await file.read(bytes, done, bytes.length - done, position + done);
      if (bytesRead === 0) return bytes.subarray(0, done);
      done += bytesRead;
    }
    return bytes;
  };
}
