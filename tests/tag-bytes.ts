/** Builds marker tags byte by byte for the tests, without the code that they test. */
type Piece = number | string | Uint8Array;

export function bytes(...pieces: Piece[]): Buffer {
  return Buffer.concat(
    pieces.map((piece) => (typeof piece === 'number' ? Buffer.of(piece) : Buffer.from(piece as string))),
  );
}

export function u32(value: number): Buffer {
  return bytes(value >>> 24, (value >>> 16) & 255, (value >>> 8) & 255, value & 255);
}

export function f32(value: number): Buffer {
  return Buffer.from(new Uint8Array(new Float32Array([value]).buffer)).reverse();
}

export const syncSafe = (value: number) =>
  bytes((value >>> 21) & 127, (value >>> 14) & 127, (value >>> 7) & 127, value & 127);

export const entry = (name: string, ...payload: Piece[]) => bytes(name, 0, u32(bytes(...payload).length), ...payload);

export const markers2 = (...entries: Buffer[]) => bytes(1, 1, ...entries, 0);

/** The object of an ID3 frame: the payload in base64 lines, filled up with zeros. */
export const geobObject = (payload: Buffer) =>
  bytes(1, 1, (payload.toString('base64').match(/.{1,72}/g) ?? []).join('\n'), Buffer.alloc(40));

export const envelope = (name: string, content: Buffer) =>
  bytes('application/octet-stream', 0, 0, name, 0, content).toString('base64');

export const id3Frame = (id: string, body: Buffer, size = u32) => bytes(id, size(body.length), 0, 0, body);

export const geobFrame = (description: string, object: Buffer, size = u32) =>
  id3Frame('GEOB', bytes(0, 'application/octet-stream', 0, 0, description, 0, object), size);

export const id3Tag = (version: 3 | 4, ...frames: Buffer[]) =>
  bytes('ID3', version, 0, 0, syncSafe(bytes(...frames).length), ...frames);

/** An entry of a library file. */
export const tlv = (tag: string, ...content: Piece[]) => bytes(tag, u32(bytes(...content).length), ...content);

/** A text as Serato leaves it in its files, without a zero behind it. */
export const utf16 = (text: string) => Buffer.from(text, 'utf16le').swap16();
