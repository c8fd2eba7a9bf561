import type { ReadAt } from './read-at';

/** The unit of an Ogg file. Several streams can share one file; each numbers its own pages. */
export interface OggPage {
  start: number;
  end: number;
  /** 1: goes on with the last packet. 2: the first of its stream. 4: the last. */
  flags: number;
  /** Where the sound stands at its end, as eight bytes. */
  position: Buffer;
  stream: number;
  number: number;
  /** The lengths of its pieces. One of 255 goes on in the next. */
  lengths: Buffer;
  body: Buffer;
}

const HEADER_SIZE = 27;
const PIECE = 255;
const MOST_PIECES = 255;
const CHECKSUM = 22;

/** Undefined where no whole page begins. */
export async function readPage(read: ReadAt, start: number): Promise<OggPage | undefined> {
  const header = await read(start, HEADER_SIZE + MOST_PIECES);
  if (header.length < HEADER_SIZE || header.toString('latin1', 0, 4) !== 'OggS') return undefined;
  const lengths = header.subarray(HEADER_SIZE, HEADER_SIZE + Number(header[26]));
  const size = lengths.reduce((sum, length) => sum + length, 0);
  const bodyStart = start + HEADER_SIZE + lengths.length;
  const body = await read(bodyStart, size);
  if (body.length < size) return undefined;
  return {
    start,
    end: bodyStart + size,
    flags: Number(header[5]),
    position: header.subarray(6, 14),
    stream: header.readUInt32LE(14),
    number: header.readUInt32LE(18),
    lengths,
    body,
  };
}

/** The bytes of a page, with the checksum that they need. */
export function pageBytes({ flags, position, stream, number, lengths, body }: Omit<OggPage, 'start' | 'end'>): Buffer {
  const header = Buffer.alloc(HEADER_SIZE);
  header.write('OggS', 'latin1');
  header[5] = flags;
  position.copy(header, 6);
  header.writeUInt32LE(stream, 14);
  header.writeUInt32LE(number, 18);
  header[26] = lengths.length;
  const bytes = Buffer.concat([header, lengths, body]);
  bytes.writeUInt32LE(checksum(bytes), CHECKSUM);
  return bytes;
}

/** The packets that lie on these pages of one stream. The last one may go on behind them. */
export function packetsOn(pages: readonly OggPage[]): { packets: Buffer[]; isComplete: boolean } {
  const packets: Buffer[] = [];
  let pieces: Buffer[] = [];
  let isComplete = true;
  for (const { lengths, body } of pages) {
    let position = 0;
    for (const length of lengths) {
      pieces.push(body.subarray(position, position + length));
      position += length;
      isComplete = length < PIECE;
      if (!isComplete) continue;
      packets.push(Buffer.concat(pieces));
      pieces = [];
    }
  }
  return { packets: isComplete ? packets : [...packets, Buffer.concat(pieces)], isComplete };
}

/** Lays packets that hold no sound onto as few pages as possible. */
export function layOntoPages(packets: Buffer[], first: Pick<OggPage, 'stream' | 'number'>): Buffer[] {
  const pieces = packets.flatMap((packet) => {
    const count = Math.floor(packet.length / PIECE) + 1;
    return Array.from({ length: count }, (_, index) => packet.subarray(index * PIECE, (index + 1) * PIECE));
  });
  const pages: Buffer[] = [];
  for (let start = 0; start < pieces.length; start += MOST_PIECES) {
    const own = pieces.slice(start, start + MOST_PIECES);
    const endsPacket = own.some(({ length }) => length < PIECE);
    pages.push(
      pageBytes({
        flags: pieces[start - 1]?.length === PIECE ? 1 : 0,
        position: Buffer.alloc(8, endsPacket ? 0 : 0xff),
        stream: first.stream,
        number: first.number + pages.length,
        lengths: Buffer.from(own.map(({ length }) => length)),
        body: Buffer.concat(own),
      }),
    );
  }
  return pages;
}

const CHECKSUMS = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte << 24;
  for (let bit = 0; bit < 8; bit += 1) value = value < 0 ? (value << 1) ^ 0x04c11db7 : value << 1;
  return value;
});

function checksum(bytes: Buffer): number {
  let value = 0;
  for (const byte of bytes) value = (value << 8) ^ (CHECKSUMS[(value >>> 24) ^ byte] ?? 0);
  return value >>> 0;
}
