import type { FileHandle } from 'node:fs/promises';

/** Reads from a place in a file; gives less than was asked for at its end. */
export type ReadAt = (position: number, length: number) => Buffer | Promise<Buffer>;

const PIECE_SIZE = 1024 * 1024;

/** Takes lengths that stand in the file itself: a damaged one asks for no more memory than the file can fill. */
export function readerOf(file: FileHandle): ReadAt {
  return async (position, length) => {
    const pieces: Buffer[] = [];
    for (let done = 0; done < length; ) {
      const piece = Buffer.alloc(Math.min(PIECE_SIZE, length - done));
      const { bytesRead } = await file.read(piece, 0, piece.length, position + done);
      if (bytesRead === 0) break;
      pieces.push(piece.subarray(0, bytesRead));
      done += bytesRead;
    }
    return pieces.length === 1 && pieces[0] ? pieces[0] : Buffer.concat(pieces);
  };
}
