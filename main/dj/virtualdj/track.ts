import type { DjCueMarker, DjLoopMarker } from '../program-markers';

/** What VirtualDJ knows of one file. */
export interface VirtualDJTrack {
  filePath: string;
  fileSize: number;
  artist?: string;
  title?: string;
  genre?: string;
  album?: string;
  composer?: string;
  remix?: string;
  year?: number;
  /** Beats per minute, as the file's tags have it. */
  tagBpm?: number;
  tagKey?: string;
  label?: string;
  grouping?: string;
  comment?: string;
  /** 1 to 5. */
  stars?: number;
  /** In seconds. */
  songLength?: number;
  firstSeen?: Date;
  firstPlay?: Date;
  lastPlay?: Date;
  playCount?: number;
  /** "#rrggbb". */
  color?: string;
  bitrate?: number;
  /** Beats per minute, as VirtualDJ heard it. */
  bpm?: number;
  key?: string;
  scanVersion?: number;
  cuePoints: DjCueMarker[];
  loops: DjLoopMarker[];
}

export type Marker = { type: 'cue'; marker: DjCueMarker } | { type: 'loop'; marker: DjLoopMarker };

export function markersOf({ cuePoints, loops }: VirtualDJTrack): Marker[] {
  return [
    ...cuePoints.map((marker): Marker => ({ type: 'cue', marker })),
    ...loops.map((marker): Marker => ({ type: 'loop', marker })),
  ];
}
