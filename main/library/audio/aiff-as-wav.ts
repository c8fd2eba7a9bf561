import type { FileHandle } from 'node:fs/promises';
import type { ByteSource } from './byte-range';

/** What the sound chunks of an AIFF file say: enough to give its samples a WAV header. */
interface AiffSound {
  channels: number;
  sampleRate: number;
  bytesPerSample: number;
  isFloat: boolean;
  isBigEndian: boolean;
  dataStart: number;
  dataSize: number;
}

const HEADER_SIZE = 44;
/** Divides by the size of every kind of sample. */
const PIECE = 3 * 64 * 1024;

/** Kinds of AIFC whose samples are plain numbers: is it floating point, and is it big-endian? */
const PLAIN_KINDS: Record<string, { isFloat?: boolean; isBigEndian?: boolean }> = {
  NONE: {},
  twos: {},
  in24: {},
  in32: {},
  sowt: { isBigEndian: false },
  fl32: { isFloat: true },
  FL32: { isFloat: true },
  fl64: { isFloat: true },
  FL64: { isFloat: true },
};

/**
 * Shows an AIFF file as the WAV file with the same sound. The window's engine plays no AIFF; the two differ in their
 * header and in the order of the bytes within a sample. Undefined for a file that is compressed or damaged.
 */
export async function viewAsWav(file: FileHandle): Promise<ByteSource | undefined> {
  const sound = await readAiff(file);
  if (!sound) return undefined;
  const header = wavHeader(sound);
  return {
    size: HEADER_SIZE + sound.dataSize,
    async *read(start, end) {
      if (start < HEADER_SIZE) yield header.subarray(start, end + 1);
      yield* readSamples(file, sound, Math.max(0, start - HEADER_SIZE), end + 1 - HEADER_SIZE);
    },
  };
}

async function* readSamples(file: FileHandle, sound: AiffSound, start: number, end: number): AsyncGenerator<Buffer> {
  const { bytesPerSample: width, dataStart, dataSize } = sound;
  for (let at = start - (start % width); at < end; at += PIECE) {
    const piece = Buffer.alloc(Math.min(PIECE, dataSize - at));
    await file.read(piece, 0, piece.length, dataStart + at);
    toWavSamples(piece, sound);
    yield piece.subarray(Math.max(0, start - at), Math.min(piece.length, end - at));
  }
}

function toWavSamples(piece: Buffer, { bytesPerSample, isBigEndian }: AiffSound): void {
  // WAV counts its smallest samples from zero, AIFF around it.
  if (bytesPerSample === 1) for (let at = 0; at < piece.length; at++) piece[at] = (piece[at] as number) ^ 0x80;
  else if (isBigEndian) reverseSamples(piece, bytesPerSample);
}

/** By hand, because it runs over whole tracks: turning each sample as an array takes thirty times as long. */
function reverseSamples(piece: Buffer, width: number): void {
  for (let sample = 0; sample + width <= piece.length; sample += width) {
    for (let left = sample, right = sample + width - 1; left < right; left++, right--) {
      const byte = piece[left] as number;
      piece[left] = piece[right] as number;
      piece[right] = byte;
    }
  }
}

async function readAiff(file: FileHandle): Promise<AiffSound | undefined> {
  const { size } = await file.stat();
  const form = await read(file, 0, 12);
  if (form.toString('latin1', 0, 4) !== 'FORM' || !/^AIF[FC]$/.test(form.toString('latin1', 8, 12))) return undefined;
  let common: Omit<AiffSound, 'dataStart' | 'dataSize'> | undefined;
  let data: { dataStart: number; dataSize: number } | undefined;
  for (let at = 12; at + 8 <= size && !(common && data); ) {
    const chunk = await read(file, at, 8);
    const length = chunk.readUInt32BE(4);
    const kind = chunk.toString('latin1', 0, 4);
    if (kind === 'COMM') common = readCommon(await read(file, at + 8, Math.min(length, 22)));
    if (kind === 'SSND') {
      const dataStart = at + 16 + (await read(file, at + 8, 4)).readUInt32BE(0);
      data = { dataStart, dataSize: Math.min(at + 8 + length, size) - dataStart };
    }
    at += 8 + length + (length % 2);
  }
  if (!common || !data) return undefined;
  const frame = common.channels * common.bytesPerSample;
  return { ...common, ...data, dataSize: data.dataSize - (data.dataSize % frame) };
}

function readCommon(chunk: Buffer): Omit<AiffSound, 'dataStart' | 'dataSize'> | undefined {
  const kind = PLAIN_KINDS[chunk.length >= 22 ? chunk.toString('latin1', 18, 22) : 'NONE'];
  if (!kind) return undefined;
  return {
    channels: chunk.readUInt16BE(0),
    bytesPerSample: Math.ceil(chunk.readUInt16BE(6) / 8),
    sampleRate: readExtended(chunk.subarray(8, 18)),
    isFloat: kind.isFloat ?? false,
    isBigEndian: kind.isBigEndian ?? true,
  };
}

/** AIFF writes its sample rate as an 80-bit floating point number. */
function readExtended(bytes: Buffer): number {
  const exponent = (bytes.readUInt16BE(0) & 0x7fff) - 16383;
  return Math.round(Number(bytes.readBigUInt64BE(2)) * 2 ** (exponent - 63));
}

function wavHeader({ channels, sampleRate, bytesPerSample, isFloat, dataSize }: AiffSound): Buffer {
  const header = Buffer.alloc(HEADER_SIZE);
  header.write('RIFF', 0, 'latin1');
  header.writeUInt32LE(Math.min(HEADER_SIZE - 8 + dataSize, 0xffffffff), 4);
  header.write('WAVEfmt ', 8, 'latin1');
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(isFloat ? 3 : 1, 20);
  header.writeUInt16LE(channels, 22);
  header.writeUInt32LE(sampleRate, 24);
  header.writeUInt32LE(sampleRate * channels * bytesPerSample, 28);
  header.writeUInt16LE(channels * bytesPerSample, 32);
  header.writeUInt16LE(bytesPerSample * 8, 34);
  header.write('data', 36, 'latin1');
  header.writeUInt32LE(Math.min(dataSize, 0xffffffff), 40);
  return header;
}

async function read(file: FileHandle, position: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, position);
  return buffer.subarray(0, bytesRead);
}
