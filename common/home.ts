/** Figures of the whole library, without tracks whose files are missing. Percentages run from 0 to 100. */

interface Share {
  count: number;
  percentage: number;
}

export interface KeyShare extends Share {
  /** "8A", or what the tags say when that is no known key. */
  key: string;
}

export interface MissingKeysStats {
  missing: number;
  total: number;
  percentage: number;
}

export interface GenreBreakdownEntry extends Share {
  name: string;
  /** The genres that stand behind this one in the tags, in percent of it. Absent when there are none. */
  subgenres?: (Share & { name: string })[];
}

export interface VideoAudioRatio {
  video: number;
  audio: number;
  total: number;
  videoPercentage: number;
  audioPercentage: number;
}

export interface BpmBucket extends Share {
  /** "120-130". */
  range: string;
  minBpm: number;
  maxBpm: number;
}

export interface FileFormatShare extends Share {
  /** "MP3". */
  format: string;
}

export interface LibraryHealthMetrics {
  missingBpm: number;
  missingGenre: number;
  invalidGenres: number;
  lowQualityFiles: number;
  missingCues: number;
  setReadyTracks: number;
  totalTracks: number;
  setReadyPercentage: number;
  totalStorageBytes: number;
  /** "1.5 GB". */
  totalStorageFormatted: string;
  /** These three are absent in an empty library. */
  fingerprintedTracks?: number;
  fingerprintCoverage?: number;
  fingerprintFailed?: number;
}

export type TimeRange = '7d' | '30d' | '90d' | '6m' | '1y' | 'all';

export interface NewestAdditions {
  newTracks: number;
  newGenres: number;
  newFolders: number;
  missingDateAdded: number;
  timeRange: TimeRange;
}

export interface LibraryDurationStats {
  totalSeconds: number;
  totalDays: number;
  remainderHours: number;
  remainderMinutes: number;
  tracksWithDuration: number;
  missingDuration: number;
  totalTracks: number;
}

export interface EnergyDistribution {
  high: number;
  medium: number;
  low: number;
  missingBpm: number;
  totalTracks: number;
}

export interface EraBreakdown {
  /** The newest first, "Pre-1970s" last. */
  eras: (Share & { decade: string })[];
  missingYear: number;
  totalTracks: number;
}

export interface LibraryAnalyticsRequests {
  'analytics:get-total-tracks': () => number;
  'analytics:get-duplicates-count': () => number;
  'analytics:get-key-distribution': () => KeyShare[];
  'analytics:get-missing-keys-stats': () => MissingKeysStats;
  /** The 20 biggest. */
  'analytics:get-genre-breakdown': () => GenreBreakdownEntry[];
  'analytics:get-video-audio-ratio': () => VideoAudioRatio;
  'analytics:get-bpm-distribution': () => BpmBucket[];
  'analytics:get-file-format-breakdown': () => FileFormatShare[];
  'analytics:get-library-health': () => LibraryHealthMetrics;
  'analytics:get-newest-additions': (range: TimeRange) => NewestAdditions;
  'analytics:get-library-duration': () => LibraryDurationStats;
  'analytics:get-energy-distribution': () => EnergyDistribution;
  'analytics:get-era-breakdown': () => EraBreakdown;
}
