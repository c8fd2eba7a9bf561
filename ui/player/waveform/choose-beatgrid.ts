import type { TribandWaveform } from '../../../common/audio';
import type { BeatgridInfo } from '../../../common/dj';
import { drawnFirstBeat } from '../geometry/wave-time';

/** From so sure on, the analysis is believed without a tempo in the tags that it could have started from. */
const TRUSTED_CONFIDENCE = 0.35;
const USABLE_BPM = { min: 40, max: 300 };

interface BeatSources {
  djGrid: BeatgridInfo | undefined;
  waveform: TribandWaveform | undefined;
  tagBpm: number | undefined;
}

/** The grid of the DJ program, else the one that was heard. None when it may be wrong. */
export function chooseBeatgrid({ djGrid, waveform, tagBpm = 0 }: BeatSources): BeatgridInfo | undefined {
  if (djGrid) return djGrid;
  if (!waveform) return undefined;
  const { detectedBpm, beatgridConfidence: confidence = 0 } = waveform;
  const isTagUsable = tagBpm >= USABLE_BPM.min && tagBpm <= USABLE_BPM.max;
  const isTrusted = isTagUsable ? confidence > 0 : confidence >= TRUSTED_CONFIDENCE;
  const bpm = detectedBpm || tagBpm;
  return isTrusted && bpm > 0 ? { bpm, firstBeat: drawnFirstBeat(waveform) } : undefined;
}
