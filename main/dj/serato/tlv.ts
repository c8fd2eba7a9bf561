import { logger } from '../../logger';

/**
 * One entry of a Serato file, which is nothing but a row of them: four letters that name it, the length of its content
 * and the content. That of a container is a row of entries again.
 */
export interface SeratoTlvEntry {
  readonly tag: string;
  readonly data: Buffer;
}

const HEADER_SIZE = 8;
const LARGEST_CONTENT = 10 * 1024 * 1024;
const LONGEST_TEXT = 65_536;
const CONTAINERS = new Set(
  ['otrk', 'ovct', 'osrt', 'oent', 'oses', 'ocol'].map((tag) => Buffer.from(tag).readUInt32BE()),
);

/** An entry where it stands in a file. A library has millions, of whose parts few are ever asked for. */
class StoredEntry implements SeratoTlvEntry {
  constructor(
    readonly file: Buffer,
    readonly start: number,
    readonly end: number,
  ) {}

  get tag(): string {
    return this.file.toString('latin1', this.start, this.start + 4);
  }

  get data(): Buffer {
    return this.file.subarray(this.start + HEADER_SIZE, this.end);
  }
}

/** All entries that can be read. Behind a damaged length it goes on with whatever the next bytes form. */
export function* entriesIn(bytes: Buffer): Generator<SeratoTlvEntry> {
  let start = 0;
  while (start + HEADER_SIZE <= bytes.length) {
    const length = bytes.readUInt32BE(start + 4);
    const end = start + HEADER_SIZE + length;
    if (length > LARGEST_CONTENT || end > bytes.length) {
      start += HEADER_SIZE;
    } else {
      yield new StoredEntry(bytes, start, end);
      start = end;
    }
  }
}

/** Whether there is nothing but entries, in the containers too. Only then can they be written again without a loss. */
export function isWhole(bytes: Buffer, start = 0, end = bytes.length): boolean {
  let position = start;
  while (position + HEADER_SIZE <= end) {
    const content = position + HEADER_SIZE;
    const length = bytes.readUInt32BE(position + 4);
    if (length > LARGEST_CONTENT || content + length > end) return false;
    if (CONTAINERS.has(bytes.readUInt32BE(position)) && !isWhole(bytes, content, content + length)) return false;
    position = content + length;
  }
  return position === end;
}

/** The bytes of the entries, in pieces: what still stands as it stood in a file is one long piece, and no copy. */
export function serializeEntries(entries: Iterable<SeratoTlvEntry>): Buffer[] {
  const pieces: Buffer[] = [];
  let stretch: StoredEntry | undefined;
  const endStretch = () => {
    if (stretch) pieces.push(stretch.file.subarray(stretch.start, stretch.end));
    stretch = undefined;
  };
  for (const entry of entries) {
    if (!(entry instanceof StoredEntry)) {
      endStretch();
      pieces.push(headerOf(entry), entry.data);
    } else if (stretch?.file === entry.file && stretch.end === entry.start) {
      stretch = new StoredEntry(entry.file, stretch.start, entry.end);
    } else {
      endStretch();
      stretch = entry;
    }
  }
  endStretch();
  return pieces;
}

function headerOf({ tag, data }: SeratoTlvEntry): Buffer {
  const header = Buffer.alloc(HEADER_SIZE);
  header.write(tag, 0, 4, 'latin1');
  header.writeUInt32BE(data.length, 4);
  return header;
}

export function containerEntry(tag: string, children: Iterable<SeratoTlvEntry>): SeratoTlvEntry {
  return { tag, data: Buffer.concat(serializeEntries(children)) };
}

export function textEntry(tag: string, text: string): SeratoTlvEntry {
  return { tag, data: encodeUtf16BE(text) };
}

export function findFirstByTag(entries: Iterable<SeratoTlvEntry>, tag: string): SeratoTlvEntry | undefined {
  for (const entry of entries) if (entry.tag === tag) return entry;
  return undefined;
}

/** The text of a container's first entry of this name, or an empty one. */
export function textIn(container: SeratoTlvEntry, tag: string): string {
  const entry = findFirstByTag(entriesIn(container.data), tag);
  return entry ? decodeUtf16BE(entry.data) : '';
}

/** 0 when there are too few bytes. */
export function getUint32Value({ data }: SeratoTlvEntry): number {
  return data.length < 4 ? 0 : data.readUInt32BE();
}

export function encodeUtf16BE(text: string): Buffer {
  return Buffer.from(`${text}\0`, 'utf16le').swap16();
}

/** Ends at the first zero, which a stored text need not have. */
export function decodeUtf16BE(bytes: Buffer): string {
  let length = bytes.length;
  if (length > LONGEST_TEXT) {
    logger.warn(`Serato: Oversized string buffer (${length} bytes), truncating to ${LONGEST_TEXT}`);
    length = LONGEST_TEXT;
  }
  if (length % 2) {
    logger.warn(`Serato: Invalid UTF-16 buffer with odd length (${length}), truncating`);
    length -= 1;
  }
  const text = Buffer.from(bytes.subarray(0, length)).swap16().toString('utf16le');
  const end = text.indexOf('\0');
  return end < 0 ? text : text.slice(0, end);
}
