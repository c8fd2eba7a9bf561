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
const CONTAINERS = new Set(['otrk', 'ovct', 'osrt', 'oent', 'oses', 'ocol']);

/** An entry where it stands in a file. A library has millions of them: only what is asked for is looked up. */
class StoredEntry implements SeratoTlvEntry {
  constructor(
    readonly file: Buffer,
    public start = 0,
    public end = 0,
  ) {}

  get tag(): string {
    return this.file.toString('latin1', this.start, this.start + 4);
  }

  get data(): Buffer {
    return this.file.subarray(this.start + HEADER_SIZE, this.end);
  }

  get text(): string {
    return decodeUtf16BE(this.file, this.start + HEADER_SIZE, this.end);
  }
}

/** Steps from entry to entry. It is the entry that it stands at. */
export class SeratoTlvParser extends StoredEntry {
  /** False once there was something that is no entry. */
  isWhole = true;

  /**
   * Goes to the next entry that can be read; false when there is none. Behind a damaged length it goes on with whatever
   * the next bytes form.
   */
  next(): boolean {
    const { file } = this;
    let start = this.end;
    while (start + HEADER_SIZE <= file.length) {
      const length = file.readUInt32BE(start + 4);
      const end = start + HEADER_SIZE + length;
      if (length <= LARGEST_CONTENT && end <= file.length) {
        this.start = start;
        this.end = end;
        return true;
      }
      this.isWhole = false;
      start += HEADER_SIZE;
    }
    this.isWhole &&= start === file.length;
    return false;
  }

  /** To keep while it goes on. */
  get entry(): SeratoTlvEntry {
    return new StoredEntry(this.file, this.start, this.end);
  }
}

export function parseEntries(bytes: Buffer): SeratoTlvEntry[] {
  const entries: SeratoTlvEntry[] = [];
  const parser = new SeratoTlvParser(bytes);
  while (parser.next()) entries.push(parser.entry);
  return entries;
}

/** Whether a container holds nothing but entries, down to the last: then writing it again loses nothing. */
export function isIntact({ tag, data }: SeratoTlvEntry): boolean {
  if (!CONTAINERS.has(tag)) return true;
  const parser = new SeratoTlvParser(data);
  while (parser.next()) if (!isIntact(parser)) return false;
  return parser.isWhole;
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

export function containerEntry(tag: string, content: Iterable<SeratoTlvEntry>): SeratoTlvEntry {
  return { tag, data: Buffer.concat(serializeEntries(content)) };
}

/** A text on its way into a file, with the name of its entry. */
export type SeratoText = readonly [tag: string, text: string];

export function textEntry(tag: string, text: string, end?: TextEnd): SeratoTlvEntry {
  return { tag, data: encodeUtf16BE(text, end) };
}

/** What stands behind the texts of a file: a zero, or nothing in those of Serato itself. */
export type TextEnd = '' | '\0';

/** As in the file's version, which comes first. */
export function textEndIn(file: Buffer): TextEnd {
  const first = new SeratoTlvParser(file);
  const hasNone = first.next() && first.tag === 'vrsn' && !first.data.subarray(-2).equals(Buffer.alloc(2));
  return hasNone ? '' : '\0';
}

/** A container's first entry of this name. */
export function findFirstByTag(container: SeratoTlvEntry, tag: string): SeratoTlvParser | undefined {
  const parser = new SeratoTlvParser(container.data);
  while (parser.next()) if (parser.tag === tag) return parser;
  return undefined;
}

/** The text of that entry, or an empty one. */
export function textIn(container: SeratoTlvEntry, tag: string): string {
  return findFirstByTag(container, tag)?.text ?? '';
}

export function encodeUtf16BE(text: string, end: TextEnd = '\0'): Buffer {
  return Buffer.from(text + end, 'utf16le').swap16();
}

/** The units of the text that is being decoded. One place for all of them saves a tenth of a second a library. */
const units = new Uint16Array(32_768);
const unitBytes = Buffer.from(units.buffer);

/** Ends at the first zero, which a stored text need not have. */
export function decodeUtf16BE(bytes: Buffer, start = 0, end = bytes.length): string {
  const length = end - start;
  if (length > unitBytes.length)
    logger.warn(`Serato: Oversized string buffer (${length} bytes), truncating to ${unitBytes.length}`);
  if (length % 2) logger.warn(`Serato: Invalid UTF-16 buffer with odd length (${length}), truncating`);
  const most = Math.min(Math.floor(length / 2), units.length);
  let count = 0;
  for (; count < most; count++) {
    const unit = bytes.readUInt16BE(start + 2 * count);
    if (unit === 0) break;
    units[count] = unit;
  }
  return unitBytes.toString('utf16le', 0, 2 * count);
}
