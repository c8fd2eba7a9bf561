import type { TribandWaveform } from '../../common/audio';

/**
 * How a waveform lies in its track's row, in the byte order of all such numbers: these five values as 32-bit floats,
 * then the low, the middle and the high band with one byte a bin. How many bins there are follows from the length.
 */
const HEADER = ['sampleRate', 'duration', 'firstBeatTime', 'detectedBpm', 'beatgridConfidence'] as const;
const WAVEFORM_HEADER_BYTES = HEADER.length * 4;

export function encodeTribandToBuffer(waveform: TribandWaveform): Buffer {
  const { bins, low, mid, high } = waveform;
  const bytes = Buffer.alloc(WAVEFORM_HEADER_BYTES + 3 * bins);
  for (const [index, name] of HEADER.entries()) bytes.writeFloatLE(waveform[name] ?? 0, index * 4);
  for (const [index, band] of [low, mid, high].entries()) bytes.set(band, WAVEFORM_HEADER_BYTES + index * bins);
  return bytes;
}

/** Undefined for bytes that are no waveform. */
export function decodeBufferToTriband(bytes: Buffer, version: number): TribandWaveform | undefined {
  const bins = (bytes.length - WAVEFORM_HEADER_BYTES) / 3;
  if (bins <= 0 || !Number.isInteger(bins)) return undefined;
  const [sampleRate = 0, duration = 0, ...beat] = HEADER.map((_, index) => bytes.readFloatLE(index * 4));
  if (!Number.isFinite(sampleRate) || sampleRate <= 0 || !Number.isFinite(duration) || duration < 0) return undefined;
  const [firstBeatTime, detectedBpm, beatgridConfidence] = beat.map((value) => (Number.isFinite(value) ? value : 0));
  const [low, mid, high] = [0, 1, 2].map((index) => {
    const start = WAVEFORM_HEADER_BYTES + index * bins;
    return new Uint8Array(bytes.subarray(start, start + bins));
  }) as [Uint8Array, Uint8Array, Uint8Array];
  return { low, mid, high, bins, duration, sampleRate, version, firstBeatTime, detectedBpm, beatgridConfidence };
}
