import { inflateSync } from 'node:zlib';
import { toldAs } from '../../../common/failures';
import { longName, storedName } from './id3-names';

export interface Id3Frame {
  /** In four letters, also where the tag is of version 2.2, which has three. */
  readonly id: string;
  /** Unpacked, where the tag holds it compressed. Empty when it is damaged. */
  readonly content: Buffer;
}

/** Tags of 2.2, 2.3 or 2.4. */
export type Id3Version = 2 | 3 | 4;

export interface Id3Tag {
  version: Id3Version;
  frames: readonly Id3Frame[];
  /** Zeros stand between bytes that an old player could take for the start of the sound. */
  isUnsynchronised: boolean;
  /** What nobody can read of a damaged tag. It keeps its place at the tag's end. */
  rest: Buffer;
}

export const HEADER_SIZE = 10;
const LARGEST_TAG = 2 ** 28;
const LARGEST_CONTENT = 64 * 1024 * 1024;

/** The bytes that follow the header. Undefined when no tag begins here. */
export function id3BodySize(header: Buffer): number | undefined {
  const isTag = header.length >= HEADER_SIZE && header.toString('latin1', 0, 3) === 'ID3';
  return isTag ? readSyncSafeInt(header, 6) : undefined;
}

/** Four bytes of seven bits each. */
export function readSyncSafeInt(bytes: Uint8Array, offset: number): number {
  let value = 0;
  for (const byte of bytes.subarray(offset, offset + 4)) value = (value << 7) | (byte & 0x7f);
  return value;
}

function syncSafe(value: number): Buffer {
  return Buffer.from([21, 14, 7, 0].map((shift) => (value >>> shift) & 0x7f));
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}

function removeUnsync(bytes: Buffer): Buffer {
  const plain = Buffer.alloc(bytes.length);
  let length = 0;
  for (let at = 0; at < bytes.length; at += 1) {
    plain[length++] = bytes[at] as number;
    if (bytes[at] === 0xff && bytes[at + 1] === 0) at += 1;
  }
  return plain.subarray(0, length);
}

function addUnsync(bytes: Buffer): Buffer {
  const pieces: Buffer[] = [];
  let start = 0;
  for (let at = bytes.indexOf(0xff); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const next = bytes[at + 1] ?? 0;
    if (next !== 0 && next < 0xe0) continue;
    pieces.push(bytes.subarray(start, at + 1), Buffer.of(0));
    start = at + 1;
  }
  return Buffer.concat([...pieces, bytes.subarray(start)]);
}

/** A frame that stands in a tag. It goes back there byte by byte. */
class StoredFrame implements Id3Frame {
  readonly id: string;
  readonly #version: Id3Version;
  readonly #header: Buffer;
  readonly #body: Buffer;
  readonly #isUnsynchronised: boolean;

  constructor(version: Id3Version, header: Buffer, body: Buffer, isUnsynchronised: boolean) {
    this.id = longName(header.toString('latin1', 0, version === 2 ? 3 : 4));
    this.#version = version;
    this.#header = header;
    this.#body = body;
    this.#isUnsynchronised = isUnsynchronised;
  }

  get content(): Buffer {
    const flags = this.#version === 2 ? 0 : (this.#header[9] ?? 0);
    return this.#version === 4 ? this.#unwrap24(flags) : this.#unwrap23(flags);
  }

  get bytes(): Buffer {
    if (this.#version === 2) return Buffer.concat([this.#header, this.#body]);
    // Programs have mixed up the sizes of 2.3 and 2.4, which not every reader forgives.
    const size = this.#version === 4 ? syncSafe(this.#body.length) : uint32(this.#body.length);
    return Buffer.concat([this.#header.subarray(0, 4), size, this.#header.subarray(8), this.#body]);
  }

  #unwrap23(flags: number): Buffer {
    const [isCompressed, isEncrypted, isGrouped] = [flags & 0x80, flags & 0x40, flags & 0x20];
    const body = this.#body.subarray((isCompressed ? 4 : 0) + (isEncrypted ? 1 : 0) + (isGrouped ? 1 : 0));
    return isCompressed && !isEncrypted ? inflate(body) : body;
  }

  #unwrap24(flags: number): Buffer {
    const [isGrouped, isCompressed, isEncrypted, hasLength] = [flags & 0x40, flags & 8, flags & 4, flags & 1];
    const packed = this.#body.subarray((isGrouped ? 1 : 0) + (isEncrypted ? 1 : 0) + (hasLength ? 4 : 0));
    const body = flags & 2 || this.#isUnsynchronised ? removeUnsync(packed) : packed;
    return isCompressed && !isEncrypted ? inflate(body) : body;
  }
}

function inflate(bytes: Buffer): Buffer {
  try {
    return inflateSync(bytes, { maxOutputLength: LARGEST_CONTENT });
  } catch {
    // An empty content tells of the damage.
    return Buffer.alloc(0);
  }
}

/** Understands a tag from its header to its end. Some programs leave the header out in AIFF and WAV files. */
export function parseId3Tag(bytes: Buffer): Id3Tag {
  const hasHeader = id3BodySize(bytes) !== undefined;
  const version = hasHeader ? (bytes[3] as Id3Version) : 4;
  const flags = hasHeader ? (bytes[5] ?? 0) : 0;
  if (version < 2 || version > 4 || (version === 2 && flags & 0x40))
    throw toldAs('damaged', 'The ID3 tag is of an unknown kind');
  const isUnsynchronised = (flags & 0x80) !== 0;
  const stored = hasHeader ? bytes.subarray(HEADER_SIZE, HEADER_SIZE + readSyncSafeInt(bytes, 6)) : bytes;
  const body = isUnsynchronised && version < 4 ? removeUnsync(stored) : stored;
  const start = flags & 0x40 ? extendedHeaderSize(body, version) : 0;
  const { frames, end } = readFrames(body, start, { version, isUnsynchronised });
  const behind = body.subarray(end);
  const firstByte = behind.findIndex((byte) => byte !== 0);
  return { version, isUnsynchronised, frames, rest: firstByte < 0 ? Buffer.alloc(0) : behind.subarray(firstByte) };
}

/** What it says ends with the next change, so it is left out then. Some programs announce one and write none. */
function extendedHeaderSize(body: Buffer, version: Id3Version): number {
  if (body.length < 4 || isFrameName(body, 0, version)) return 0;
  return version === 4 ? readSyncSafeInt(body, 0) : 4 + body.readUInt32BE(0);
}

/** Ends at the first thing that is no frame. */
function readFrames(
  body: Buffer,
  start: number,
  { version, isUnsynchronised }: Pick<Id3Tag, 'version' | 'isUnsynchronised'>,
): { frames: Id3Frame[]; end: number } {
  const headerSize = version === 2 ? 6 : 10;
  const frames: Id3Frame[] = [];
  let position = start;
  while (position + headerSize <= body.length && isFrameName(body, position, version)) {
    const content = position + headerSize;
    const end = content + frameSize(body, position, version);
    if (end > body.length) break;
    const header = body.subarray(position, content);
    frames.push(new StoredFrame(version, header, body.subarray(content, end), isUnsynchronised));
    position = end;
  }
  return { frames, end: position };
}

function isFrameName(body: Buffer, position: number, version: Id3Version): boolean {
  const name = body.toString('latin1', position, position + (version === 2 ? 3 : 4));
  return (version === 2 ? /^[A-Z][A-Z0-9]{2}$/ : /^[A-Z][A-Z0-9]{2}[A-Z0-9 \0]$/).test(name);
}

/** There are two ways to read a size. The right one ends where the next frame begins. */
function frameSize(body: Buffer, position: number, version: Id3Version): number {
  if (version === 2) return body.readUIntBE(position + 3, 3);
  const plain = body.readUInt32BE(position + 4);
  const safe = plain & 0x80808080 ? plain : readSyncSafeInt(body, position + 4);
  const [likely, other] = version === 4 ? [safe, plain] : [plain, safe];
  if (likely === other) return likely;
  const isEnd = (at: number) => at === body.length || body[at] === 0 || isFrameName(body, at, version);
  return !isEnd(position + 10 + likely) && isEnd(position + 10 + other) ? other : likely;
}

/**
 * The bytes of a tag, which fill its room in the file. When they do not fit, the tag takes more, and some to spare for
 * the next change. A tag behind the sound has a footer, by which it is found, and nothing to spare.
 */
export function buildId3Tag(tag: Id3Tag, { room = 0, spare = 0, hasFooter = false } = {}): Buffer {
  const { version, isUnsynchronised } = tag;
  const pack = (bytes: Buffer) => (isUnsynchronised && version < 4 ? addUnsync(bytes) : bytes);
  const frames = pack(Buffer.concat(tag.frames.map((frame) => frameBytes(frame, tag))));
  const rest = pack(tag.rest);
  const needed = HEADER_SIZE + frames.length + rest.length;
  const size = hasFooter ? needed : needed <= room ? room : needed + spare;
  if (size - HEADER_SIZE >= LARGEST_TAG) throw toldAs('no-more-room', 'The ID3 tag would be too large');
  const flags = (isUnsynchronised ? 0x80 : 0) | (hasFooter ? 0x10 : 0);
  const about = Buffer.concat([Buffer.of(version, 0, flags), syncSafe(size - HEADER_SIZE)]);
  const footer = hasFooter ? [Buffer.from('3DI'), about] : [];
  return Buffer.concat([Buffer.from('ID3'), about, frames, Buffer.alloc(size - needed), rest, ...footer]);
}

function frameBytes(frame: Id3Frame, { version, isUnsynchronised }: Id3Tag): Buffer {
  if (frame instanceof StoredFrame) return frame.bytes;
  const { id, content } = frame;
  const name = Buffer.from(storedName(id, version), 'latin1');
  if (version === 2) return Buffer.concat([name, uint32(content.length).subarray(1), content]);
  if (version === 3) return Buffer.concat([name, uint32(content.length), Buffer.alloc(2), content]);
  const body = isUnsynchronised ? addUnsync(content) : content;
  return Buffer.concat([name, syncSafe(body.length), Buffer.of(0, isUnsynchronised ? 2 : 0), body]);
}

const PICTURE_TYPES: Readonly<Record<string, string>> = { JPG: 'image/jpeg', PNG: 'image/png' };

/** Version 2.2 lacks some frames of the later ones, and names the kind of a picture in its own way. */
export function upgradeId3Tag(tag: Id3Tag): Id3Tag {
  if (tag.version > 2) return tag;
  const frames = tag.frames.map(({ id, content }) => {
    if (id !== 'APIC') return { id, content };
    const format = content.toString('latin1', 1, 4);
    const type = Buffer.from(`${PICTURE_TYPES[format] ?? format}\0`, 'latin1');
    return { id, content: Buffer.concat([content.subarray(0, 1), type, content.subarray(4)]) };
  });
  return { ...tag, version: 3, frames };
}
