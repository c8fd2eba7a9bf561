import type { DjCrateMembership, DjProgramSlug } from './dj';
import type { FailedAnswer } from './failures';

export type DuplicateConfidence = 'high' | 'medium' | 'low';
export const CONFIDENCE_RANK: Readonly<Record<DuplicateConfidence, number>> = { high: 3, medium: 2, low: 1 };

export type DuplicateType = 'exact' | 'metadata' | 'probable' | 'version' | 'false';

/** Why two tracks count as alike, in words that the user reads. */
export interface MatchReasoning {
  artistMatch: string;
  titleMatch: string;
  bpmMatch: string;
  fingerprintMatch?: string;
  fileSizeMatch?: string;
  durationMatch?: string;
}

/** "stale": one of the two files is no longer there. */
export type DuplicateGroupStatus = 'pending' | 'resolved' | 'hidden' | 'stale';

/** A track of a pair as the scan saw it. */
export interface PairTrackMetadata {
  /** The first one. */
  artist?: string;
  title?: string;
  bpm?: number;
  /** Seconds. */
  duration?: number;
  /** Bytes. */
  fileSize?: number;
}

/** Two tracks that look alike, the smaller path first. Scores run from 0 to 100. */
export interface DuplicateGroup {
  id: number;
  scanId: number;
  /** What the pair is shown in; none until its scan has ended. */
  clusterId: number | null;
  confidence: DuplicateConfidence;
  confidenceScore: number;
  duplicateType: DuplicateType | null;
  status: DuplicateGroupStatus;
  track1Path: string;
  track1Metadata: PairTrackMetadata;
  track1Id: number | null;
  track2Path: string;
  track2Metadata: PairTrackMetadata;
  track2Id: number | null;
  reasoning: MatchReasoning | null;
  artistScore: number | null;
  titleScore: number | null;
  bpmScore: number | null;
  /** Null when the pair was not compared by its sound. */
  fingerprintScore: number | null;
  createdAt: Date;
  updatedAt: Date;
}

export interface DuplicateScan {
  id: number;
  status: 'running' | 'completed' | 'failed';
  totalTracks: number;
  /** Pairs. */
  groupsFound: number;
  /** The lowest overall score, 0 to 100, that makes a pair. */
  threshold: number;
  startedAt: Date;
  completedAt: Date | null;
  /** Milliseconds. */
  scanDuration: number | null;
  clustersCreated: number | null;
  totalComparisons: number | null;
  errorMessage: string | null;
  fingerprintMatchedDuplicates: number | null;
  tracksWithFingerprints: number | null;
  createdAt: Date;
  updatedAt: Date;
}

/** "first" and "second" are the tracks of a pair in its order. */
export type DuplicateActionType = 'keep_first' | 'keep_second' | 'keep_both' | 'hide' | 'unhide';

/** What a user decided about a pair. */
export interface DuplicateAction {
  id: number;
  groupId: number;
  action: DuplicateActionType;
  /** For "keep_both", both paths joined by ";". */
  keptTrackPath: string | null;
  deletedTrackPath: string | null;
  keptTrackId: number | null;
  deletedTrackId: number | null;
  deletedFileId: number | null;
  userNote: string | null;
  isUndone: boolean;
  undoneAt: Date | null;
  createdAt: Date;
}

/** A pair that the user never wants to see again, the smaller path first. */
export interface DuplicateHidden {
  id: number;
  track1Path: string;
  track2Path: string;
  track1Id: number | null;
  track2Id: number | null;
  reason: string;
  userNote: string | null;
  createdAt: Date;
}

export interface DuplicateScanProgress {
  /** The last one of a scan is "complete" or, when it failed or was cancelled, "stopped". */
  stage: 'clustering' | 'scanning' | 'scoring' | 'saving' | 'complete' | 'stopped';
  /** Percent, whole. */
  progress: number;
  totalTracks: number;
  clustersProcessed: number;
  totalClusters: number;
  /** Pairs. */
  duplicatesFound: number;
  /** Only with "complete". */
  clustersFound?: number;
  message: string;
}

export interface DuplicateScanOptions {
  /** 70 when left out. */
  threshold?: number;
  /** Only the tracks of this folder. */
  folderId?: number;
}

export interface DuplicateScanOutcome {
  success: true;
  scanId: number;
  /** Pairs. */
  groupsFound: number;
  totalComparisons: number;
  /** Milliseconds. */
  duration: number;
  fingerprintMatchedDuplicates: number;
  tracksWithFingerprints: number;
}

type DuplicateEditAnswer = { success: true } | FailedAnswer;

export interface ClusterFilters {
  status?: DuplicateGroupStatus;
  genre?: string;
  /** Text in an artist or a title. */
  search?: string;
  minTrackCount?: number;
  /** Narrows only the total. */
  confidence?: DuplicateConfidence;
}

export interface ClusterPageRequest {
  /** 50 when left out. */
  limit?: number;
  /** The `nextCursor` of the page before. */
  cursor?: string;
  filters?: ClusterFilters;
}

export interface ClusterPage {
  clusters: DuplicateClusterView[];
  nextCursor: string | null;
  hasMore: boolean;
  /** Clusters on all pages. */
  total: number;
  page: { count: number; limit: number };
}

/** Tracks that are linked to each other through pairs: one card. */
export interface DuplicateClusterView {
  id: string;
  scanId: number;
  confidence: DuplicateConfidence;
  /** The average score of all pairs of the cluster. */
  avgConfidenceScore: number;
  trackCount: number;
  /** The files that are in the library, the best first. */
  tracks: ClusterTrack[];
  /** All pairs, whatever became of them. */
  groupIds: number[];
  groups: ClusterGroupScore[];
  /** Pairs that sound alike, and the others. */
  audioMatchCount: number;
  metadataOnlyCount: number;
  /** ISO text, only where hidden clusters are asked for. */
  hiddenDate?: string;
  /** These two are there only when a pair sounds alike. */
  hasAudioMatch?: true;
  maxFingerprintScore?: number;
}

export type ClusterGroupScore = Pick<
  DuplicateGroup,
  | 'id'
  | 'track1Path'
  | 'track2Path'
  | 'confidenceScore'
  | 'confidence'
  | 'artistScore'
  | 'titleScore'
  | 'bpmScore'
  | 'fingerprintScore'
>;

export interface ClusterTrack {
  path: string;
  metadata: ClusterTrackMetadata;
  trackId: number;
}

export interface ClusterTrackMetadata extends PairTrackMetadata {
  album?: string;
  key?: string;
  genre?: string[];
  year?: number;
  /** Kilobits a second. */
  bitrate?: number;
  volumeId?: number;
  volumeName?: string;
  isVolumeOffline?: boolean;
  djAppsData?: DjAppTrackSummary[];
  /** Over all DJ programs. */
  cueCount?: number;
  loopCount?: number;
  /** ISO text. Left out, like the name, when the file cannot be read. */
  lastModified?: string;
  fileName?: string;
  /** The best of its pairs. */
  bestFingerprintScore?: number;
}

/** What one DJ program holds for one track. */
export interface DjAppTrackSummary {
  djAppSlug: DjProgramSlug;
  djAppName: string;
  cueCount: number;
  loopCount: number;
  crateCount: number;
  crates: DjCrateMembership[];
}

export interface ClusterFilterMetadata {
  /** Clusters by the status of a pair in them. */
  statusCounts: Partial<Record<DuplicateGroupStatus, number>>;
  confidenceCounts: Partial<Record<DuplicateConfidence, number>>;
  genres: { genre: string; count: number }[];
  totalCount: number;
  /** What the user gets back when each cluster keeps only one file: at least its smallest one. */
  reclaimableBytes: Partial<Record<DuplicateGroupStatus, number>>;
}

/** A pair with what is known of its two tracks today. */
export interface EnrichedDuplicateGroup
  extends Pick<DuplicateGroup, 'clusterId' | 'confidence' | 'confidenceScore' | 'status'> {
  groupId: number;
  track1: Omit<ClusterTrack, 'trackId'>;
  track2: Omit<ClusterTrack, 'trackId'>;
}

export interface ResolveRequest {
  groupId: number;
  action: DuplicateActionType;
  userNote?: string;
}

/** The message is for the user. */
export type UndoResult = { success: true; restoredPath: string; message: string } | { success: false; message: string };

export interface DuplicateRequests {
  /** Answers when the scan has ended. */
  'duplicates:scan-start': (options?: DuplicateScanOptions) => DuplicateScanOutcome | FailedAnswer;
  'duplicates:scan-cancel': () => DuplicateEditAnswer;
  'duplicates:scan-status': () => { isScanning: boolean };
  /** Clusters of the newest scan that came to its end. */
  'duplicates:groups-get': (request: ClusterPageRequest) => ClusterPage;
  'duplicates:groups-filter-metadata': (filters?: Pick<ClusterFilters, 'genre' | 'search'>) => ClusterFilterMetadata;
  /** By cluster id. */
  'duplicates:groups-enrich-metadata': (clusterIds: number[]) => Record<number, EnrichedDuplicateGroup[]>;
  'duplicates:group-get-by-id': (groupId: number) => DuplicateGroup | null;
  'duplicates:group-resolve': (request: ResolveRequest) => DuplicateEditAnswer;
  'duplicates:action-undo': (actionId: number) => UndoResult;
  /** The newest first, as all lists below. */
  'duplicates:action-history': (groupId: number) => DuplicateAction[];
  'duplicates:hidden-list-get': () => DuplicateHidden[];
  'duplicates:hidden-list-remove': (hiddenId: number) => DuplicateEditAnswer;
  'duplicates:hidden-list-clear': () => { success: true; count: number } | FailedAnswer;
  /** With the one that runs and those that failed. Only one that is "completed" says what the clusters come from. */
  'duplicates:scans-get-all': () => DuplicateScan[];
  'duplicates:scan-get-by-id': (scanId: number) => DuplicateScan | null;
}

export interface DuplicateEvents {
  'duplicates:scan-progress': DuplicateScanProgress;
}
