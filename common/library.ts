import type { DjProgramSlug } from './dj';
import type { FailedAnswer, Failure } from './failures';

/** What a file's tags and its format say about a track. A value that the file does not have is left out. */
export interface TrackTags {
  artist?: string[];
  title?: string;
  bpm?: number;
  /** As written in the file, in musical or Camelot notation. */
  key?: string;
  year?: number;
  genre?: string[];
  album?: string;
  label?: string;
  grouping?: string;
  comment?: string;
  composer?: string[];
  remixer?: string[];
  trackNumber?: number;
  playCount?: number;
  /** Whole stars, 1 to 5. */
  rating?: number;
  /** Hertz; 0 when the format gives none. Every track that was read has it. */
  sampleRate?: number;
  /** Kilobits a second. */
  bitrate?: number;
  /** Seconds, with their fraction. */
  duration?: number;
  /** Bytes. */
  fileSize?: number;
  /** "#" and six hexadecimal digits. */
  color?: string;
  acoustid_id?: string;
  acoustid_fingerprint?: string;
}

/** The one track record that the window knows. Times are ISO texts in UTC. */
export interface SerializedTrack {
  id: number;
  filePath: string;
  isVideo: boolean;
  folderId: number;
  /** When the tags were last read. */
  scannedAt: string | null;
  isMissing: boolean;
  isVolumeOffline: boolean;
  /** Cue points and loops in the DJ program that the request names. */
  cueCount: number;
  loopCount: number;
  /** Crates that hold the track, over all DJ programs. */
  crateCount: number;
  lastPlayedAtGig: string | null;
  createdAt: string | null;
  metadataUpdatedAt: string | null;
  tags: TrackTags | null;
}

export interface TrackListOptions {
  limit?: number;
  offset?: number;
  djAppSlug?: DjProgramSlug | null;
  /** Only tracks that the online search for better tags has yet to come to. */
  withoutSearchState?: boolean;
}

export interface TrackCounts {
  total: number;
  scanned: number;
}

export interface FolderTrackCount {
  folderId: number;
  count: number;
  /** When one of the folder's tracks was last read. */
  lastUpdated: string | null;
}

export interface TrackMatchQuery {
  /** Without one, a title finds the songs of that name by anybody. */
  artist?: string;
  title?: string;
  /** Free text; wins over artist and title. */
  term?: string;
  bpm?: number;
  disableSwapFallback?: boolean;
}

/** A track that may stand for the one that was asked for. */
export interface FoundTrack extends SerializedTrack {
  /** It is another song of a like name, or one of several that the name alone fits: nobody should take it unasked. */
  isDoubtful?: true;
}

export interface LibraryScanProgress {
  scanning: boolean;
  phase: 'idle' | 'folders' | 'metadata' | 'complete';
  totalPhases: number;
  currentPhase: number;
  totalFolders: number;
  scannedFolders: number;
  tracksFound: number;
  currentFolderPath: string | null;
  folderSubPhase?: 'scanning' | 'checking';
  tracksChecked?: number;
  totalTracksToCheck?: number;
  totalTracks: number;
  scannedTracks: number;
  /** Percent, over both phases and within the running one. */
  overallProgress: number;
  phaseProgress: number;
  lastScanTime: string | null;
  isSpecificFolderScan: boolean;
  specificFolderIds: number[];
  errors: string[];
  /** What the user can do about songs that are not in the library. */
  advice: Failure[];
  skipModificationCheck?: boolean;
}

/** The scan record before any scan, for both sides. */
export const IDLE_LIBRARY_SCAN: Readonly<LibraryScanProgress> = {
  scanning: false,
  phase: 'idle',
  totalPhases: 2,
  currentPhase: 0,
  totalFolders: 0,
  scannedFolders: 0,
  tracksFound: 0,
  currentFolderPath: null,
  totalTracks: 0,
  scannedTracks: 0,
  overallProgress: 0,
  phaseProgress: 0,
  lastScanTime: null,
  isSpecificFolderScan: false,
  specificFolderIds: [],
  errors: [],
  advice: [],
};

interface MetadataScanProgress {
  scanning: boolean;
  totalTracks: number;
  scannedTracks: number;
  progress: number;
}

export interface FolderInfo {
  id: number;
  path: string;
  volumeId: number | null;
  isVolumeOnline: boolean;
  /** Always false while the folder's volume is offline. */
  isWritable: boolean;
  /** Its drive is there without it: it was deleted, renamed or moved. */
  isMissing?: true;
  /** It is there, but this user of the computer may not open it. */
  isUnreadable?: true;
  /** Another drive, which has such a folder too, is in the place of its own: sticks are often named alike, or formatted. */
  isReplaced?: true;
  /** Of a folder that was just added: how many songs were left out, since they would have to be downloaded. */
  onlineOnly?: number;
}

export type VolumeType = 'local' | 'removable' | 'network';

export interface VolumeInfo {
  id: number;
  mountPath: string;
  volumeName: string;
  volumeType: VolumeType;
  isOnline: boolean;
  lastSeenAt: string;
}

interface VolumeStatusChangedEvent {
  volumeId: number;
  isOnline: boolean;
  volumeName: string;
  affectedFolderCount: number;
}

interface VolumeReconnectNotification {
  volumeName: string;
  folderCount: number;
  message: string;
}

interface DirectoryPickerOptions {
  title?: string;
  defaultPath?: string;
  buttonLabel?: string;
}

interface SaveFileOptions {
  title?: string;
  defaultPath?: string;
  filters?: { name: string; extensions: string[] }[];
}

/** The screen from which a track was deleted. */
export type DeletionSource = 'my_music' | 'duplicates';

export type SoftDeleteAnswer = { success: true; deletedPath: string } | FailedAnswer;

export interface DeletedFileItem {
  id: number;
  trackId: number;
  originalPath: string;
  deletedPath: string;
  deletionSource: DeletionSource;
  deletedAt: string;
  filename: string;
  artist?: string;
  title?: string;
  duration?: number;
  isVolumeAvailable: boolean;
}

export interface DeletedFilesQuery {
  page?: number;
  limit?: number;
  search?: string;
  sortBy?: string;
  sortOrder?: 'asc' | 'desc';
  /** Only what was deleted from this screen. */
  source?: DeletionSource;
}

export interface DeletedFilesPage {
  items: DeletedFileItem[];
  total: number;
  page: number;
  limit: number;
}

export interface RestoreDeletedRequest {
  deletedFileIds: number[];
  /** The deleted files that may take the place of a file that stands there now. */
  overwriteMap?: Record<number, boolean>;
}

/** By what a user tells two files of one name apart. */
export interface FileFacts {
  sizeBytes: number;
  modifiedAt: string;
}

export interface RestoreConflict {
  deletedFileId: number;
  filename: string;
  originalPath: string;
  /** The file in the Deleted folder, as far as it can be looked at. */
  deletedFile?: FileFacts;
  /** The file that stands at the old place now. */
  existingFile?: FileFacts;
}

export interface RestoreDeletedResult {
  successCount: number;
  /** Of these, how many tracks are back without their files, which somebody had taken out of the deleted folder. */
  missingCount?: number;
  failedIds: number[];
  conflicts: RestoreConflict[];
  errors: string[];
  /** The first of the errors, with its reason. */
  failure?: Failure;
}

interface PermanentDeleteSummary {
  successCount: number;
  errors: string[];
}

export interface DeletedFilesSize {
  sizeBytes: number;
  fileCount: number;
}

export interface ReconciliationResult {
  filesChecked: number;
  discrepancies: number;
  actionsPerformed: string[];
}

export interface LibraryRequests {
  'track:getAll': (options: TrackListOptions) => SerializedTrack[];
  'track:getById': (trackId: number) => SerializedTrack | null;
  'track:getByFolder': (folderId: number) => SerializedTrack[];
  'track:getCountByFolder': (folderId: number) => Omit<FolderTrackCount, 'folderId'>;
  'track:getCountByFoldersBulk': (folderIds: number[]) => FolderTrackCount[];
  'track:getByGenre': (genre: string) => SerializedTrack[];
  'track:getCount': () => TrackCounts;
  'track:openInExplorer': (filePath: string, trackId?: number) => boolean;
  'track:rescanTags': (trackId: number) => SerializedTrack;
  /** Without a colour, the track loses the one it has. */
  'track:setColor': (trackId: number, color?: string | null) => SerializedTrack | null;
  'track:delete': (trackId: number) => boolean;
  'track:deleteFromDisk': (trackId: number) => boolean;
  'track:match': (query: TrackMatchQuery) => FoundTrack[];
  'metadata:scanStart': (batchSize?: number) => boolean;
  'metadata:rescan': (batchSize?: number) => boolean;

  'library:scanStart': (folderIds?: number[]) => boolean;
  'library:scanStop': () => boolean;
  'library:scanSkipCheck': () => boolean;
  'library:scanStatus': () => LibraryScanProgress;
  'library:reset': () => boolean;

  'folder:showDialog': () => FolderInfo[];
  'folder:showDirectoryPicker': (options?: DirectoryPickerOptions) => string | null;
  'folder:getAll': () => FolderInfo[];
  'folder:remove': (folderId: number) => boolean;
  'file:saveDialog': (options?: SaveFileOptions) => string | null;
  'file:write': (filePath: string, content: string) => boolean;
  'volume:getAll': () => VolumeInfo[];
  'volume:checkStatus': () => void;

  'track:soft-delete': (request: { trackId: number; deletionSource: DeletionSource }) => SoftDeleteAnswer;
  /** Whether that would be refused. */
  'track:check-deletion': (request: {
    trackId: number;
    deletionSource: DeletionSource;
  }) => { success: true } | FailedAnswer;
  'track:restore-deleted': (request: RestoreDeletedRequest) => RestoreDeletedResult;
  'track:permanent-delete': (request: { deletedFileIds: number[] }) => PermanentDeleteSummary;
  'deleted-files:get-all': (query: DeletedFilesQuery) => DeletedFilesPage;
  'deleted-files:calculate-size': () => DeletedFilesSize;
  'reconciliation:run': () => ReconciliationResult;
}

export interface LibraryEvents {
  'library:scanProgress': LibraryScanProgress;
  'metadata:scanProgress': MetadataScanProgress;
  'volume:status-changed': VolumeStatusChangedEvent;
  'volume:reconnect-notification': VolumeReconnectNotification;
}
