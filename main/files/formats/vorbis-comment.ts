import { toldAs } from '../../../common/failures';

/** One entry of a Vorbis comment, the tag of FLAC and Ogg files. */
export interface VorbisEntry {
  /** In capitals. Programs write it in all ways and mean the same. */
  readonly name: string;
  /** As it stands in the file, name included. */
  readonly bytes: Buffer;
}

/** Yields the entries that the comment is to have. Those that it was given and passes on are copied byte by byte. */
export type VorbisChange = (entries: readonly VorbisEntry[]) => VorbisEntry[];

interface VorbisComment {
  /** The program that made the file. */
  vendor: Buffer;
  entries: readonly VorbisEntry[];
  /** What follows the entries. */
  rest: Buffer;
}

export const NEW_COMMENT: VorbisComment = { vendor: Buffer.from('Harbenlow'), entries: [], rest: Buffer.alloc(0) };

export function vorbisEntry(name: string, value: string): VorbisEntry {
  return { name, bytes: Buffer.from(`${name}=${value}`) };
}

export function vorbisText({ name, bytes }: VorbisEntry): string {
  return bytes.toString('utf8', Buffer.byteLength(name) + 1);
}

export function parseVorbisComment(bytes: Buffer): VorbisComment {
  let position = 0;
  const take = () => {
    const start = position + 4;
    const end = start + bytes.readUInt32LE(position);
    if (end > bytes.length) throw toldAs('damaged', 'The Vorbis comment is damaged');
    position = end;
    return bytes.subarray(start, end);
  };
  const vendor = take();
  const count = bytes.readUInt32LE(position);
  position += 4;
  const entries: VorbisEntry[] = [];
  while (entries.length < count) {
    const entry = take();
    entries.push({ name: entry.toString('latin1').split('=', 1).join().toUpperCase(), bytes: entry });
  }
  return { vendor, entries, rest: bytes.subarray(position) };
}

export function buildVorbisComment({ vendor, entries, rest }: VorbisComment): Buffer {
  const withLength = (bytes: Buffer) => [uint32(bytes.length), bytes];
  const stored = entries.flatMap(({ bytes }) => withLength(bytes));
  return Buffer.concat([...withLength(vendor), uint32(entries.length), ...stored, rest]);
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value);
  return bytes;
}
