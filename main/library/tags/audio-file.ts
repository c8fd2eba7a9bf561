import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { AbstractRandomAccessTokenizer, EndOfStreamError, type INormalizedReadChunkOptions } from 'strtok3';

const BLOCK_SIZE = 16 * 1024;
/** One for the whole thread, since making it takes a good part of the time that a small file needs. */
const block = Buffer.alloc(BLOCK_SIZE);
let blockOwner: AudioFile | undefined;

/**
 * An audio file as the metadata reader wants it. The reader asks for a few bytes at a time. Here they come out of
 * blocks that are read at once and without the pool that all threads of a process share, which makes it five times as
 * fast. It stops the thread while it reads, so it belongs into a thread of its own.
 */
export class AudioFile extends AbstractRandomAccessTokenizer {
  readonly fileInfo: { path: string; size: number };
  private readonly descriptor: number;
  /** The part of the file that the block holds, while the block is this file's. */
  private start = 0;
  private end = 0;

  constructor(path: string) {
    super();
    this.descriptor = openSync(path, 'r');
    this.fileInfo = { path, size: fstatSync(this.descriptor).size };
  }

  override async readAt(target: Uint8Array, { position, length, mayBeLess }: INormalizedReadChunkOptions) {
    let done = 0;
    while (done < length) {
      const read = this.copy(target.subarray(done, length), position + done);
      if (read === 0) break;
      done += read;
    }
    if (done < length && !mayBeLess) throw new EndOfStreamError();
    return done;
  }

  /** Bytes from any place, without moving the reader's own. */
  readonly read = (position: number, length: number): Buffer => {
    const bytes = Buffer.alloc(Math.max(0, Math.min(length, this.fileInfo.size - position)));
    return bytes.subarray(0, readSync(this.descriptor, bytes, 0, bytes.length, position));
  };

  closeFile(): void {
    closeSync(this.descriptor);
  }

  /** Some of the bytes from a position on; none at the end of the file. */
  private copy(target: Uint8Array, position: number): number {
    if (blockOwner !== this || position < this.start || position >= this.end) {
      if (target.length >= BLOCK_SIZE) return readSync(this.descriptor, target, 0, target.length, position);
      blockOwner = this;
      this.start = position;
      this.end = position + readSync(this.descriptor, block, 0, BLOCK_SIZE, position);
    }
    const offset = position - this.start;
    const bytes = block.subarray(offset, Math.min(this.end - this.start, offset + target.length));
    target.set(bytes);
    return bytes.length;
  }
}
