import type { DjProgramSlug } from './dj';
import type { FailedAnswer, Failure, Reason } from './failures';
import type { TrackTags } from './library';

/** Who changed a tag. */
export type ChangeSource = 'ai_cleanup' | 'auto_apply' | 'text_tools' | 'genre_cleanup' | 'undo';

/** How far a change has come on its way into the file. */
export type FileWriteStatus = 'pending' | 'writing' | 'written' | 'failed' | 'skipped' | 'superseded' | 'cancelled';

/** One change of one tag of one track. */
export interface TagChange {
  id: number;
  trackId: number;
  filePath: string;
  field: keyof TrackTags;
  /** JSON text, here and below; null where the tag has no value. */
  oldValue: string | null;
  newValue: string | null;
  /** Shared by all changes of one user action. */
  batchId: string;
  source: string;
  fileWriteStatus: FileWriteStatus;
  writeAttempts: number;
  writeError: string | null;
  writeReason: Reason | null;
  fileWrittenAt: Date | null;
  isReverted: boolean;
  revertedAt: Date | null;
  /** On an undo, the change that it takes back. */
  revertsChangeId: number | null;
  appVersion: string | null;
  createdAt: Date;
}

/** Said of a change whose file was gone when its turn came. A file that comes back there counts as another one. */
export const FILE_NOT_FOUND = 'File not found';

export interface TagChangePage {
  items: TagChange[];
  /** How many changes there are on all pages. */
  total: number;
  page: number;
  limit: number;
}

/** What is still to be written into files. Changes that wait for a drive count nowhere. */
export interface MetadataQueueStatus {
  pendingFiles: number;
  pendingChanges: number;
  failedChanges: number;
  /** How many files the failed changes were for. */
  failedFiles: number;
  /** The first few of them, the latest failure first. */
  failedPaths: string[];
  /** The latest change that failed, or 0. With their number it tells whether more have failed since. */
  newestFailedId: number;
  /** The first few files that have failed and will be tried again. */
  retriedPaths: string[];
  /** Named by the event before its file is written, and by nothing else. */
  currentFile: string | null;
  isPaused: boolean;
  isProcessing: boolean;
  pendingTrackIds: number[];
  lastError: string | null;
  lastReason: Reason | null;
}

export type TagEditAnswer = { success: true } | FailedAnswer;

/** A field that is null, or empty, loses its value. */
export type TagValues = { [Field in keyof TrackTags]?: TrackTags[Field] | null };

export interface TrackTagValues {
  trackId: number;
  metadata: TagValues;
}

export interface ApplyOptions {
  /** True when left out, as below. */
  writeToFile?: boolean;
  /** Has the DJ programs that hold the track learn of a new rating. */
  updateDjApps?: boolean;
  source?: ChangeSource;
}

export interface ApplyResult extends Partial<Failure> {
  trackId: number;
  success: boolean;
  /** The file could not be reached: nothing was changed. */
  volumeOffline?: boolean;
  djStatus?: DjTrackPresence;
  virtualDJWriteResult?: DjRatingWrite;
  seratoWriteResult?: DjRatingWrite;
}

/** Whether a DJ program took over a rating. */
interface DjRatingWrite extends Partial<Failure> {
  success: boolean;
}

export interface BulkApplyProgress {
  completed: number;
  total: number;
  successCount: number;
  failedCount: number;
}

/** Which DJ programs hold a file. */
export interface DjTrackPresence {
  filePath: string;
  djApps: {
    djApp: DjProgramSlug;
    appName: string;
    hasTrack: boolean;
    isRunning: boolean;
    /** The backup that was made of the program's library, or why there is none. */
    backupId?: string;
    error?: string;
  }[];
  /** True when none of these programs runs. */
  canProceed: boolean;
  runningApps: DjProgramSlug[];
}

/** The tags that can be written into a file, as the file itself has them. */
export interface WritableMetadata {
  title?: string;
  artist?: string | string[];
  album?: string;
  year?: number;
  genre?: string | string[];
  bpm?: number;
  key?: string;
  label?: string;
  grouping?: string;
  comment?: string;
  composer?: string | string[];
  remixer?: string | string[];
  trackNumber?: number;
  /** Stars, 1 to 5. */
  rating?: number;
}

/** A better value for one tag. Confidences are percentages. */
export interface FieldSuggestion<Current = unknown, Suggested = Current> {
  current: Current;
  suggested: Suggested;
  confidence: number;
  /** The service that knows it. */
  source: string;
}

export interface SuggestedFields {
  artist?: FieldSuggestion<string[], string>;
  album?: FieldSuggestion<string>;
  year?: FieldSuggestion<number>;
  genre?: FieldSuggestion<string[]>;
  rating?: FieldSuggestion<number>;
}

/** What one service found for a track. */
export interface MetadataSourceResult {
  source: string;
  confidence: number;
  title?: string;
  artist?: string;
  album?: string;
  year?: number;
  genres?: string[];
  styles?: string[];
  labels?: { name: string }[];
}

export interface BestMatch {
  artist: string;
  title: string;
  album: string;
  genres: string[];
  confidence: number;
  /** 0 to 100. */
  popularity?: number;
  labels: string[];
}

/** What an online search suggests for the tags of one track. */
export interface TagSuggestion {
  trackId: number;
  fields: SuggestedFields;
  /** ISO text. */
  searchedAt: string;
  source: string;
  bestMatch?: BestMatch;
  allResults?: MetadataSourceResult[];
}

export interface SearchedTracks {
  trackIds: number[];
  /** By track id, as below. */
  hasSuggestions?: Record<number, boolean>;
  suggestions?: Record<number, TagSuggestion>;
}

/** The tags that the text tools can work on, in the order in which they are shown. */
export const TEXT_TOOL_FIELDS = [
  'title',
  'artist',
  'album',
  'genre',
  'label',
  'grouping',
  'comment',
  'key',
  'composer',
  'remixer',
] as const satisfies (keyof TrackTags)[];
export type TextToolField = (typeof TEXT_TOOL_FIELDS)[number];

export type TextToolOperation =
  | {
      type: 'find-replace';
      find: string;
      replace: string;
      caseSensitive: boolean;
      wholeWord: boolean;
      removeEmptyBrackets: boolean;
    }
  | { type: 'change-case'; mode: 'uppercase' | 'lowercase' | 'titlecase' }
  /** The excluded characters stay as they are. */
  | { type: 'convert-ascii'; excludeChars?: string[] }
  | { type: 'strip-urls'; mode: 'remove-url' | 'clear-tag'; stripEmails?: boolean };

/** What a text tool would change in one value of one track. */
export interface TextToolChange {
  trackId: number;
  trackTitle: string;
  trackArtist: string;
  filePath: string;
  field: TextToolField;
  /** The value's place in a tag that holds several. */
  arrayIndex?: number;
  currentValue: string;
  newValue: string;
}

export interface TextToolEdit extends Pick<TextToolChange, 'trackId' | 'field' | 'arrayIndex' | 'newValue'> {
  /** As it was shown. When it has changed since, the edit fails. */
  currentValue?: string;
}

/** Half a million edits in one message would hold up both sides. All are carried out when the last part has come. */
export interface EditPart {
  /** All parts of one list have the same id. */
  listId: string;
  isLast: boolean;
}

export interface TextToolResult {
  successCount: number;
  failedCount: number;
}

/** Spellings of one genre. */
export interface GenreVariationGroup {
  normalized: string;
  variations: string[];
  count: number;
  suggestedCanonical: string;
}

export interface InvalidGenre {
  genre: string;
  reason: 'year' | 'placeholder' | 'compound';
  /** At most 1. */
  confidence: number;
}

/** Several genres in one. */
export interface CompoundGenre {
  original: string;
  parsed: string[];
}

export interface GenreStatistics {
  totalUniqueGenres: number;
  totalGenreTags: number;
  variationGroups: number;
  invalidGenres: number;
  compoundGenres: number;
  tracksWithoutGenres: number;
  genreFrequency: Record<string, number>;
}

/** A failed one has changed some tracks only when it could not take that back. */
export type GenreOperationResult =
  { success: true; tracksUpdated: number } | (FailedAnswer & { tracksUpdated: number });

export interface TagRequests {
  'metadata-queue:pause': () => { success: true };
  'metadata-queue:resume': () => { success: true };
  'metadata-queue:status': () => MetadataQueueStatus;
  'metadata-queue:cancel-batch': (batchId: string) => TagEditAnswer;
  /** The newest first. */
  'metadata-change-log:get-recent': (page?: number, limit?: number) => TagChangePage;
  'metadata-change-log:get-track': (trackId: number) => TagChange[];
  'metadata-change-log:revert': (changeId: number) => TagEditAnswer;
  'metadata-change-log:revert-batch': (batchId: string) => TagEditAnswer;

  'metadata-search:apply-to-track': (trackId: number, metadata: TagValues, options?: ApplyOptions) => ApplyResult;
  'metadata-search:apply-bulk': (items: TrackTagValues[], options?: ApplyOptions) => ApplyResult[];
  'metadata-search:check-dj-status': (filePath: string) => DjTrackPresence;
  'metadata-search:create-dj-backups': (filePath: string, reason: string) => DjTrackPresence;
  /** Null when there is no such file, or none that can be read. */
  'metadata-search:read-file-metadata': (filePath: string) => WritableMetadata | null;

  /** All that are still open. */
  'metadata-search-state:get-all': () => TagSuggestion[];
  'metadata-search-state:count-pending': () => number;
  'metadata-search-state:mark-searched': (searched: SearchedTracks) => TagEditAnswer;
  'metadata-search-state:clear': () => TagEditAnswer;
  'metadata-search-state:remove-fields': (trackId: number, fields: string[]) => TagEditAnswer;

  'text-tools:preview': (request: { operation: TextToolOperation; fields: TextToolField[] }) => TextToolChange[];
  'text-tools:apply': (edits: TextToolEdit[], part?: EditPart) => TextToolResult;

  'genres:get-all': () => string[];
  'genres:get-statistics': () => GenreStatistics;
  /** Only those with several spellings. */
  'genres:get-variations': () => GenreVariationGroup[];
  'genres:get-invalid': () => InvalidGenre[];
  'genres:get-compounds': () => CompoundGenre[];
  /** How many tracks "track:getByGenre" would answer for each of them, in their order. */
  'genres:count-tracks': (genres: string[]) => number[];
  'genres:consolidate': (variations: string[], canonical: string) => GenreOperationResult;
  'genres:remove': (genre: string) => GenreOperationResult;
  'genres:replace': (genre: string, replacement: string) => GenreOperationResult;
  'genres:split-compound': (compound: string) => GenreOperationResult;
}

export interface TagEvents {
  'metadata-queue:progress': MetadataQueueStatus;
  'metadata-search:bulk-progress': BulkApplyProgress;
}
