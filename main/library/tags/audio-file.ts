import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { AbstractRandomAccessTokenizer, EndOfStreamError, type INormalizedReadChunkOptions } from 'strtok3';

const BLOCK_SIZE = 16 * 1024;
/** The lengths in a file are only claims. No tag is this large, and several files are read at once. */
const LARGEST_READ = 64 * 1024 * 1024;
/** One for the whole thread, since making it takes a good part of the time that a small file needs. */
const block = Buffer.alloc(BLOCK_SIZE);
let blockOwner: AudioFile | undefined;

/**
 * An audio file as the metadata reader wants it. The reader asks for a few bytes at a time. Here they come out of
 * blocks that are read at once and without the pool that all threads of a process share, which makes it five times as
 * fast. It stops the thread while it reads, so it belongs into a thread of its own.
 */
export class AudioFile extends AbstractRandomAccessTokenizer {
  readonly fileInfo: { path: string; size: number; mimeType?: string };
  readonly #descriptor: number;
  readonly #size: number;
  /** What the reader finds in place of the file's first bytes. */
  #front: Buffer = Buffer.alloc(0);
  /** How much further back it finds all others. */
  #shift = 0;
  /** What it finds in place of single bytes, by their places. */
  readonly #corrections = new Map<number, number>();
  /** The part of the file that the block holds, while the block is this file's. */
  #start = 0;
  #end = 0;

  constructor(path: string) {
    super({ maxBufferSize: LARGEST_READ });
    this.#descriptor = openSync(path, 'r');
    this.#size = fstatSync(this.#descriptor).size;
    this.fileInfo = { path, size: this.#size };
  }

  /** Lets the reader find other bytes than the first ones of the file. */
  replaceFront(size: number, bytes: Buffer): void {
    this.#front = bytes;
    this.#shift = bytes.length - size;
    this.fileInfo.size = this.#size + this.#shift;
  }

  /** Lets the reader find other bytes in one place of the file. */
  correct(position: number, bytes: Buffer): void {
    for (const [index, byte] of bytes.entries()) this.#corrections.set(position + index, byte);
  }

  override async readAt(target: Uint8Array, { position, length, mayBeLess }: INormalizedReadChunkOptions) {
    this.validateBufferSize(length);
    let done = 0;
    while (done < length) {
      const read = this.#copy(target.subarray(done, length), position + done);
      if (read === 0) break;
      done += read;
    }
    for (const [place, byte] of this.#corrections)
      if (place >= position && place < position + done) target[place - position] = byte;
    if (done < length && !mayBeLess) throw new EndOfStreamError();
    return done;
  }

  /** Bytes from any place of the file itself, without moving the reader's own. */
  readonly read = (position: number, length: number): Buffer => {
    const bytes = Buffer.alloc(Math.max(0, Math.min(length, this.#size - position, LARGEST_READ)));
    return bytes.subarray(0, readSync(this.#descriptor, bytes, 0, bytes.length, position));
  };

  closeFile(): void {
    closeSync(this.#descriptor);
  }

  /** Some of the bytes from a position on; none at the end of the file. */
  #copy(target: Uint8Array, position: number): number {
    if (position >= this.#front.length) return this.#copyFromFile(target, position - this.#shift);
    const bytes = this.#front.subarray(position, position + target.length);
    target.set(bytes);
    return bytes.length;
  }

  #copyFromFile(target: Uint8Array, position: number): number {
    if (blockOwner !== this || position < this.#start || position >= this.#end) {
      if (target.length >= BLOCK_SIZE) return readSync(this.#descriptor, target, 0, target.length, position);
      blockOwner = this;
      this.#start = position;
      this.#end = position + readSync(this.#descriptor, block, 0, BLOCK_SIZE, position);
    }
    const offset = position - this.#start;
    const bytes = block.subarray(offset, Math.min(this.#end - this.#start, offset + target.length));
    target.set(bytes);
    return bytes.length;
  }
}
