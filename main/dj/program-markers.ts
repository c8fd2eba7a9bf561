/** One cue point of a DJ program. Positions are whole milliseconds from the start of the audio. */
export interface DjCueMarker {
  /** Its slot, from 0. */
  index: number;
  positionMs: number;
  /** "#rrggbb". */
  color: string;
  name?: string;
  /** djay Pro only: the position before it was rounded and moved, and what the point is for. */
  positionRaw?: number;
  type?: 'cue' | 'memory' | 'automix' | 'fade' | 'load';
}

export interface DjLoopMarker {
  index: number;
  startMs: number;
  endMs: number;
  /** "#aarrggbb" from Serato, "#rrggbb" from elsewhere. */
  color: string;
  name?: string;
  isLocked: boolean;
  /** Left out when the program does not keep it: the library does. */
  isActive?: boolean;
}

/** What Serato keeps about a track inside its audio file. */
export interface SeratoMarkersData {
  cuePoints: DjCueMarker[];
  loops: DjLoopMarker[];
  /** Left out when the track has Serato's default colour. */
  trackColor?: string;
  bpmLock: boolean;
}
