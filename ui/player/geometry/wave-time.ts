import type { TribandWaveform } from '../../../common/audio';

/** The samples whose spectrum makes one bin. They begin where the bin does, so a bin shows what is heard half of them later. */
const FRAME_SAMPLES = 2048;
/** The beat detector names the begin of the samples in which it finds a beat, which stands so far into them. */
const BEAT_SAMPLES = 1180;
/** The stored duration has a rounded last digit, which must not cost a sample in every bin. */
const ROUNDING = 1e-7;

interface WaveTimeline {
  secondsPerBin: number;
  /** When the middle of the first bin's samples is heard, in seconds. */
  start: number;
}

/**
 * Which moments the bins show. A bin has a whole number of samples, so the bins together are up to a quarter of a second
 * shorter than the song: spread over its whole length, the last ones would stand a dozen bins too late.
 */
export function waveTimeline({ duration, sampleRate, bins }: TribandWaveform): WaveTimeline {
  const samplesPerBin = Math.floor(((duration * sampleRate) / bins) * (1 + ROUNDING));
  return { secondsPerBin: Math.max(1, samplesPerBin) / sampleRate, start: FRAME_SAMPLES / 2 / sampleRate };
}

/** When the first beat that was detected is heard, in seconds. A song may begin with it. */
export function drawnFirstBeat({ firstBeatTime = 0, sampleRate }: TribandWaveform): number {
  return Math.max(0, firstBeatTime + BEAT_SAMPLES / sampleRate);
}
