import type { FileHandle } from 'node:fs/promises';
import { id3TagSize } from '../../files/formats/id3';
import { mp3InfoAt } from '../../files/formats/mp3-info';
import { readerOf } from '../../files/formats/read-at';
import type { ByteSource } from './byte-range';
import { mp4Header } from './mp4-header';

/** All frames of a song are read before it begins. A mix so large would keep its listener waiting. */
const MAX_INDEXED_BYTES = 60 * 1024 * 1024;
/** The frames of three hours. Only a damaged file has more in so few bytes, and counting them would hold up all else. */
const MOST_FRAMES = 420_000;
/** What may follow the last frame: older tags. */
const MAX_REST_BYTES = 256 * 1024;

const KILOBITS = {
  mpeg1: [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
  mpeg2: [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
};
const SAMPLE_RATES = [44_100, 48_000, 32_000];
/** The decoder is late by so many samples, besides what the encoder has put before the song. */
const DECODER_DELAY = 529;
const COUNTING_ENCODERS = ['LAME', 'Lavf', 'Lavc'];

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
  const asked = last;
  const sound = await asked.view.catch((error) => {
    // As on a drive that was pulled. It can be read when it is back.
    if (last === asked) last = undefined;
    throw error;
  });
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
  const read = readerOf(file);
  const tagSize = id3TagSize(await read(0, 10)) ?? 0;
  const soundSize = fileSize - tagSize;
  if (soundSize <= 0 || soundSize > MAX_INDEXED_BYTES) return undefined;
  const first = await read(tagSize, 4096);
  const info = mp3InfoAt(first, 0);
  if (info?.isConstantBitRate) return undefined;

  const bytes = await read(tagSize, soundSize);
  const hasInfo = info !== undefined || first.toString('latin1', 36, 40) === 'VBRI';
  const start = hasInfo ? (readFrame(bytes, 0)?.size ?? 0) : 0;
  const kind = readFrame(bytes, start);
  const frameSizes: number[] = [];
  let isConstant = true;
  let end = start;
  for (let frame = kind; frame && end + frame.size <= bytes.length; frame = readFrame(bytes, end)) {
    if (frameSizes.push(frame.size) > MOST_FRAMES) return undefined;
    isConstant &&= frame.kilobits === kind?.kilobits;
    end += frame.size;
  }
  if (!kind || isConstant || bytes.length - end > MAX_REST_BYTES || hasSoundFrom(end, bytes)) return undefined;
  const samplesPerFrame = kind.isMpeg1 ? 1152 : 576;
  const delay = info && COUNTING_ENCODERS.includes(info.encoder) ? info.delaySamples + DECODER_DELAY : 0;
  const header = mp4Header({ ...kind, samplesPerFrame, delay: delay < 2 * samplesPerFrame ? delay : 0, frameSizes });
  return { header, start: tagSize + start, size: end - start };
}

/** Behind damaged bytes the song can go on: two frames in a row are no accident. */
function hasSoundFrom(start: number, bytes: Buffer): boolean {
  for (let at = bytes.indexOf(0xff, start); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const frame = readFrame(bytes, at);
    if (frame && readFrame(bytes, at + frame.size)) return true;
  }
  return false;
}

function readFrame(bytes: Buffer, at: number): Frame | undefined {
  if (at + 4 > bytes.length) return undefined;
  const [sync, kind, rates, mode] = [bytes[at], bytes[at + 1] ?? 0, bytes[at + 2] ?? 0, bytes[at + 3] ?? 0];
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
