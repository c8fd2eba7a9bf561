import type { Failure } from '../../../common/failures';

/** A song as a file or a text names it. Each text can be empty. */
export interface ParsedPlaylistTrack {
  artist: string;
  title: string;
  album?: string;
  /** Seconds, or as a table writes it. */
  duration?: number | string;
  /** Where another program has its file. */
  path?: string;
  /** What it was read from. */
  rawLine: string;
}

export type PlaylistFormat = 'm3u' | 'm3u8' | 'csv' | 'txt';

export interface PlaylistParseResult {
  tracks: ParsedPlaylistTrack[];
  format: PlaylistFormat;
  /** Why there is none. A playlist without songs has no error. */
  errors?: Failure[];
}
