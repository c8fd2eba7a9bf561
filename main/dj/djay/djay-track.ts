import type { DjCueMarker, DjLoopMarker } from '../program-markers';
import { isText } from './fields';

/** One track as djay knows it. */
export interface DjayProTrack {
  zPk: number;
  /** Playlists list their tracks by this name. */
  zUuid: string;
  filePath: string;
  title?: string;
  artist?: string;
  album?: string;
  genre?: string;
  key?: string;
  bpm?: number;
  /** Seconds. */
  duration?: number;
  isAnalyzed: boolean;
  cuePoints: DjCueMarker[];
  loops: DjLoopMarker[];
  trackColor?: string;
  dateAdded?: Date;
  lastPlayed?: Date;
  playCount?: number;
}

/** The stored name of a track, or one made of its number. */
export function trackUuid(stored: unknown, zPk: unknown): string {
  return isText(stored) ? stored : `djay-${zPk}`;
}
