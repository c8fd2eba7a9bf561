import type { FileHandle } from 'node:fs/promises';
import type { ByteSource } from './byte-range';
import { mp4Header } from './mp4-header';

/** All frames of a song are read before it begins. A mix so large would keep its listener waiting. */
const MAX_INDEXED_BYTES = 60 * 1024 * 1024;
/** What may follow the last frame: older tags. */
const MAX_REST_BYTES = 256 * 1024;

const KILOBITS = {
  mpeg1: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  mpeg2: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
};
const SAMPLE_RATES = [44_100, 48_000, 32_000];
/** The decoder is late by so many samples, besides what the encoder has put before the song. */
const DECODER_DELAY = 529;

interface Frame {
  size: number;
  kilobits: number;
  isMpeg1: boolean;
  sampleRate: number;
  channels: number;
}

/** The song that was asked for last, since one playing asks for many parts of it. */
let last: { key: string; view: Promise<SoundPart | undefined> } | undefined;

interface SoundPart {
  header: Buffer;
  start: number;
  size: number;
}

/**
 * Shows an MP3 file of variable bit rate as an MP4 file with the same frames. In the MP3 file itself the window's engine
 * only guesses where a moment lies: after a jump, it plays seconds beside the place that it tells, and cue points would
 * be set there. Undefined for other files, in which it finds every moment.
 */
export async function viewAsMp4(address: string, file: FileHandle): Promise<ByteSource | undefined> {
  const { size, mtimeMs } = await file.stat();
  const key = `${address} ${size} ${mtimeMs}`;
  if (last?.key !== key) last = { key, view: indexSound(file, size) };
  const sound = await last.view;
  if (!sound) return undefined;
  const { header, start: soundStart } = sound;
  return {
    size: header.length + sound.size,
    async *read(start, end) {
      if (start < header.length) yield header.subarray(start, end + 1);
      if (end < header.length) return;
      const offset = soundStart - header.length;
      yield* file.createReadStream({
        start: Math.max(start, header.length) + offset,
        end: end + offset,
        autoClose: false,
      });
    },
  };
}

async function indexSound(file: FileHandle, fileSize: number): Promise<SoundPart | undefined> {
  const tagSize = await readTagSize(file);
  if (fileSize - tagSize > MAX_INDEXED_BYTES) return undefined;
  const first = await read(file, tagSize, 4096);
  const info = findInfo(first);
  if (info?.isConstant) return undefined;

  const bytes = await read(file, tagSize, fileSize - tagSize);
  const start = info ? (readFrame(bytes, 0)?.size ?? 0) : 0;
  const frames: Frame[] = [];
  let end = start;
  for (let frame = readFrame(bytes, end); frame && end + frame.size <= bytes.length; frame = readFrame(bytes, end)) {
    frames.push(frame);
    end += frame.size;
  }
  const [kind] = frames;
  const isConstant = frames.every(({ kilobits }) => kilobits === kind?.kilobits);
  if (!kind || isConstant || bytes.length - end > MAX_REST_BYTES) return undefined;
  const samplesPerFrame = kind.isMpeg1 ? 1152 : 576;
  const delay = info?.encoderDelay === undefined ? 0 : info.encoderDelay + DECODER_DELAY;
  const header = mp4Header({
    ...kind,
    samplesPerFrame,
    delay: delay < 2 * samplesPerFrame ? delay : 0,
    frameSizes: frames.map(({ size }) => size),
  });
  return { header, start: tagSize + start, size: end - start };
}

/** The ID3 tag before the sound. */
async function readTagSize(file: FileHandle): Promise<number> {
  const head = await read(file, 0, 10);
  if (head.length < 10 || head.toString('latin1', 0, 3) !== 'ID3') return 0;
  return 10 + head.subarray(6).reduce((size, byte) => size * 128 + (byte & 127), 0);
}

/** What encoders say of the song in a first frame without sound. */
function findInfo(bytes: Buffer): { isConstant: boolean; encoderDelay?: number } | undefined {
  const frame = readFrame(bytes, 0);
  if (!frame) return undefined;
  const sideInfo = frame.isMpeg1 ? (frame.channels === 1 ? 17 : 32) : frame.channels === 1 ? 9 : 17;
  const at = 4 + sideInfo;
  const name = bytes.toString('latin1', at, at + 4);
  if (name !== 'Xing' && name !== 'Info')
    return bytes.toString('latin1', 36, 40) === 'VBRI' ? { isConstant: false } : undefined;
  const flags = bytes.readUInt32BE(at + 4);
  const encoder = at + 8 + (flags & 1 ? 4 : 0) + (flags & 2 ? 4 : 0) + (flags & 4 ? 100 : 0) + (flags & 8 ? 4 : 0);
  const hasDelay = /^(LAME|Lavf|Lavc)/.test(bytes.toString('latin1', encoder, encoder + 4));
  return {
    isConstant: name === 'Info',
    encoderDelay: hasDelay ? bytes.readUIntBE(encoder + 21, 3) >> 12 : undefined,
  };
}

function readFrame(bytes: Buffer, at: number): Frame | undefined {
  if (at + 4 > bytes.length) return undefined;
  const [sync = 0, kind = 0, rates = 0, mode = 0] = bytes.subarray(at, at + 4);
  const version = (kind >> 3) & 3;
  const isLayer3 = ((kind >> 1) & 3) === 1;
  const isMpeg1 = version === 3;
  const kilobits = KILOBITS[isMpeg1 ? 'mpeg1' : 'mpeg2'][rates >> 4];
  const rate = SAMPLE_RATES[(rates >> 2) & 3];
  if (sync !== 0xff || kind < 0xe0 || version === 1 || !isLayer3 || !kilobits || !rate) return undefined;
  const sampleRate = rate / (isMpeg1 ? 1 : version === 2 ? 2 : 4);
  const padding = (rates >> 1) & 1;
  const size = Math.floor(((isMpeg1 ? 144 : 72) * kilobits * 1000) / sampleRate) + padding;
  return { size, kilobits, isMpeg1, sampleRate, channels: mode >> 6 === 3 ? 1 : 2 };
}

async function read(file: FileHandle, position: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, position);
  return buffer.subarray(0, bytesRead);
}
