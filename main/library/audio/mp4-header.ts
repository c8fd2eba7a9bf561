interface Mp3Frames {
  isMpeg1: boolean;
  sampleRate: number;
  channels: number;
  samplesPerFrame: number;
  /** How many samples are decoded before the song begins. */
  delay: number;
  /** Bytes of each frame. They follow the header without gaps. */
  frameSizes: number[];
}

const START_EVERY = 8;

/** The part of an MP4 file that stands before its sound, here frames of MP3. It tells where each of them lies. */
export function mp4Header(frames: Mp3Frames): Buffer {
  const soundSize = frames.frameSizes.reduce((sum, size) => sum + size, 0);
  const build = (soundStart: number) =>
    Buffer.concat([
      box('ftyp', 'isom', u32(512), 'isom', 'mp41'),
      movie(frames, soundStart),
      u32(soundSize + 8),
      Buffer.from('mdat'),
    ]);
  return build(build(0).length);
}

function movie(frames: Mp3Frames, soundStart: number): Buffer {
  const { sampleRate, samplesPerFrame, delay, frameSizes } = frames;
  const others = frameSizes.length - 1;
  // The engine takes off twice what is to be skipped. The shorter first frame puts all others in their place.
  const skipped = Math.floor(delay / 2);
  const samplesOfFirstFrame = samplesPerFrame - (delay - skipped);
  const length = samplesOfFirstFrame + others * samplesPerFrame;
  // A frame needs some of those before it, so a jump begins a little earlier.
  const starts = frameSizes.flatMap((_, index) => (index % START_EVERY === 0 ? index + 1 : []));
  const matrix = [0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000].map((value) => u32(value));
  return box(
    'moov',
    box(
      'mvhd',
      u32(0, 0, 0, sampleRate, length, 0x10000),
      u16(0x100, 0),
      u32(0, 0),
      ...matrix,
      u32(0, 0, 0, 0, 0, 0, 2),
    ),
    box(
      'trak',
      box('tkhd', u32(3, 0, 0, 1, 0, length, 0, 0), u16(0, 1, 0x100, 0), ...matrix, u32(0, 0)),
      box('edts', box('elst', u32(0, 1, length - skipped, skipped, 0x10000))),
      box(
        'mdia',
        box('mdhd', u32(0, 0, 0, sampleRate, length), u16(0x55c4, 0)),
        box('hdlr', u32(0, 0), 'soun', u32(0, 0, 0), '\0'),
        box(
          'minf',
          box('smhd', u32(0, 0)),
          box('dinf', box('dref', u32(0, 1), box('url ', u32(1)))),
          box(
            'stbl',
            box('stsd', u32(0, 1), soundEntry(frames)),
            box('stts', u32(0, 2, 1, samplesOfFirstFrame, others, samplesPerFrame)),
            box('stss', u32(0, starts.length), u32List(starts)),
            box('stsc', u32(0, 1, 1, frameSizes.length, 1)),
            box('stsz', u32(0, 0, frameSizes.length), u32List(frameSizes)),
            box('stco', u32(0, 1, soundStart)),
          ),
        ),
      ),
    ),
  );
}

function soundEntry({ isMpeg1, channels, sampleRate }: Mp3Frames): Buffer {
  const decoder = Buffer.from([4, 13, isMpeg1 ? 0x6b : 0x69, 0x15, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  const stream = Buffer.concat([Buffer.from([3, 21, 0, 0, 0]), decoder, Buffer.from([6, 1, 2])]);
  const entry = [u16(0, 0, 0, 1), u32(0, 0), u16(channels, 16, 0, 0), u32(sampleRate * 0x10000)];
  return box('mp4a', ...entry, box('esds', u32(0), stream));
}

function box(name: string, ...parts: (Buffer | string)[]): Buffer {
  const content = Buffer.concat(parts.map((part) => (typeof part === 'string' ? Buffer.from(part, 'latin1') : part)));
  return Buffer.concat([u32(content.length + 8), Buffer.from(name, 'latin1'), content]);
}

const u32 = (...values: number[]) => u32List(values);

/** A mix of an hour has more frames than a call can have arguments. */
function u32List(values: readonly number[]): Buffer {
  const bytes = Buffer.alloc(4 * values.length);
  for (const [index, value] of values.entries()) bytes.writeUInt32BE(value, 4 * index);
  return bytes;
}

function u16(...values: number[]): Buffer {
  const bytes = Buffer.alloc(2 * values.length);
  for (const [index, value] of values.entries()) bytes.writeUInt16BE(value, 2 * index);
  return bytes;
}
