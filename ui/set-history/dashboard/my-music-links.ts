import type { PlayedBpmRange } from '../../../common/set-history';

type Filter = 'byBpmRange' | 'byEnergy' | 'byGenre' | 'byEra';

/** My Music with only the tracks that a part of a chart stands for. */
export function myMusicAddress(filter: Filter, value: string): string {
  return `/music/my-music?filter=${filter}&value=${encodeURIComponent(value)}`;
}

/** The highest range has no end, and a filter needs one. */
const FASTEST_BPM = 999;

export function tempoFilterValue({ minBpm, maxBpm }: PlayedBpmRange): string {
  return `${minBpm}-${Number.isFinite(maxBpm) ? maxBpm : FASTEST_BPM}`;
}
