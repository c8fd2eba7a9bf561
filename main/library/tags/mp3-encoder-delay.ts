/*
 * Finds how many samples an encoder put before the music, from the most exact source that has an
 * answer. The information frame in the first audio bytes is asked first, then an iTunSMPB text
 * among the tags already read, and last comes a fixed number. Each source answers undefined when
 * it has nothing believable, which hands the question to the next, so the caller always gets a
 * number and its source.
 */
import { closeSync, openSync, readSync } from 'node:fs';
import type { MarkerLog } from '../../dj/serato/markers/marker-log';
import type { NativeFrames } from '../../dj/serato/markers/native-frames';
import { id3TagSize } from '../../files/formats/id3';
import { mp3InfoAt } from '../../files/formats/mp3-info';

/** The silent samples that an MP3 encoder put before the music. Serato's beat grids count from after them. */
interface EncoderDelay {
  delaySamples: number;
  source: 'lame' | 'itunSMPB' | 'default';
}

const DEFAULT_DELAY = 1152;
const LARGEST_DELAY = 4608;
const SEARCH_WINDOW = 4096;
const ENCODERS = ['LAME', 'Lavc', 'L3.9'];

export function readMp3EncoderDelay(path: string, frames: NativeFrames, log: MarkerLog): EncoderDelay {
  const lame = readLameDelay(path, log);
  if (lame !== undefined) return { delaySamples: lame, source: 'lame' };
  const priming = readiTunSMPB(frames);
  if (priming !== undefined) return { delaySamples: priming, source: 'itunSMPB' };
  return { delaySamples: DEFAULT_DELAY, source: 'default' };
}

function readLameDelay(path: string, log: MarkerLog): number | undefined {
  try {
    return lameDelayIn(startOfAudio(path));
  } catch (error) {
    // A file that cannot be opened or read only loses this source; the tags and the default still
    // follow.
    log.debug('Failed to read LAME header:', error);
    return undefined;
  }
}

/** The first bytes behind the ID3 tag. */
function startOfAudio(path: string): Buffer {
  const file = openSync(path, 'r');
  try {
    const header = Buffer.alloc(10);
    readSync(file, header, 0, header.length, 0);
    // Without a tag the audio is taken to start at byte 0.
    const start = id3TagSize(header) ?? 0;
    const bytes = Buffer.alloc(SEARCH_WINDOW);
    return bytes.subarray(0, readSync(file, bytes, 0, bytes.length, start));
  } finally {
    closeSync(file);
  }
}

/** What the information frame at the start of the audio says, when an encoder that is known to count wrote it. */
export function lameDelayIn(bytes: Buffer): number | undefined {
  const frame = firstFrame(bytes);
  if (frame < 0) return undefined;
  const info = mp3InfoAt(bytes, frame);
  if (!info || !ENCODERS.includes(info.encoder)) return undefined;
  const delay = info.delaySamples;
  // A delay of 0 counts as not given, so the next source is asked instead.
  return delay > 0 && delay < LARGEST_DELAY ? delay : undefined;
}

/**
 * A frame starts with eleven set bits, and its two layer bits are not both zero. The last four
 * bytes are left out of the search; -1 means that nothing was found.
 */
function firstFrame(bytes: Buffer): number {
  return bytes
    .subarray(0, Math.max(0, bytes.length - 4))
    .findIndex(
      (byte, at) => byte === 0xff && ((bytes[at + 1] ?? 0) & 0xe0) === 0xe0 && ((bytes[at + 1] ?? 0) & 6) !== 0,
    );
}

/** The first field of that name decides, readable or not. */
function readiTunSMPB(frames: NativeFrames): number | undefined {
  const id3 = ['ID3v2.4', 'ID3v2.3', 'ID3v2.2'].flatMap((format) => frames[format] ?? []);
  const texts = [
    ...id3.flatMap(({ id, value }) => {
      const comment = value as { descriptor?: string; text?: string } | undefined;
      if (id === 'COMM' && comment?.descriptor === 'iTunSMPB' && comment.text) return [comment.text];
      return id === 'TXXX:iTunSMPB' ? [String(value)] : [];
    }),
    ...(frames.iTunes ?? [])
      .filter(({ id }) => id === '----:com.apple.iTunes:iTunSMPB')
      .map(({ value }) => String(value)),
  ];
  return texts[0] === undefined ? undefined : parseiTunSMPB(texts[0]);
}

/** Its second field, in hexadecimal. */
export function parseiTunSMPB(text: string): number | undefined {
  // Without the trim, a leading space would make an empty first field and shift the others. "
  // 00000000 00000840" gives 0x840, which is 2112. A missing field becomes NaN, fails both
  // comparisons and ends as undefined.
  const priming = Number.parseInt(text.trim().split(/\s+/)[1] ?? '', 16);
  return priming >= 1 && priming <= LARGEST_DELAY ? priming : undefined;
}
