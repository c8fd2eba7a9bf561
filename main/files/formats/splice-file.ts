import type { FileHandle } from 'node:fs/promises';
import { toldAs } from '../../../common/failures';

const BLOCK_SIZE = 4 * 1024 * 1024;

/** Puts bytes in the place of others. What follows moves along. An interruption leaves a broken file. */
export async function spliceFile(file: FileHandle, start: number, end: number, bytes: Buffer): Promise<void> {
  const { size } = await file.stat();
  const shift = start + bytes.length - end;
  if (shift !== 0 && end < size) await moveEnd(file, end, size, shift);
  if (shift < 0) await file.truncate(size + shift);
  await writeAll(file, bytes, start);
}

/** Begins at the side that it moves to, so that nothing is written over before it was read. */
async function moveEnd(file: FileHandle, from: number, size: number, shift: number): Promise<void> {
  const block = Buffer.alloc(Math.min(BLOCK_SIZE, size - from));
  for (let done = 0; done < size - from; ) {
    const length = Math.min(block.length, size - from - done);
    const position = shift > 0 ? size - done - length : from + done;
    const { bytesRead } = await file.read(block, 0, length, position);
    if (bytesRead !== length) throw toldAs('damaged', 'The file ended while it was being read');
    await writeAll(file, block.subarray(0, length), position + shift);
    done += length;
  }
}

async function writeAll(file: FileHandle, bytes: Buffer, position: number): Promise<void> {
  for (let done = 0; done < bytes.length; )
    done += (await file.write(bytes, done, bytes.length - done, position + done)).bytesWritten;
}
