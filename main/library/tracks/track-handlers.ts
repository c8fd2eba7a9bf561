/*
 * Registers the requests through which the window lists, matches, counts, rescans, colours, shows
 * and deletes tracks, and empties the library. Lists and full records come from trackRecords,
 * while changes go through the repository, the scanner or the deleter. After a rescan or a new
 * colour the record is read again, so the answer shows what is now stored. Tag scans of the whole
 * library run in the background, and their requests answer before the scan is done.
 */
import type { FolderTrackCount } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import { desktopShell } from '../../../platform/desktop-shell';
import { AppDataSource } from '../../database/data-source';
import { setSeratoColor } from '../../dj/serato/markers/marker-store';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { inBackground } from '../../in-background';
import { jobs } from '../../jobs';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import { handleWithAuth } from '../../shell/requests';
import type { FileDeleter } from '../deletion/file-deleter';
import type { LibraryScan } from '../scan/library-scan';
import type { MetadataScanner } from '../scan/metadata-scanner';
import type { VolumeDetectionService } from '../volumes/volume-detection-service';
import { emptyLibrary } from './library-reset';
import { openablePath } from './openable-path';
import { describeQuery, type TrackMatching } from './track-matching';
import type { TrackRecords } from './track-records';
import type { TrackRepository } from './track-repository';
import { createWindowedThrottle } from './windowed-throttle';

interface TrackServices {
  tracks: TrackRepository;
  trackRecords: TrackRecords;
  trackMatching: TrackMatching;
  metadataScanner: MetadataScanner;
  libraryScan: LibraryScan;
  deletion: { fileDeleter: FileDeleter };
  volumes: { detection: Pick<VolumeDetectionService, 'forgetDrives'> };
  /**
   * These functions may be absent and are looked up when a request needs them, so one that is
   * filled in after the set-up is still found.
   */
  later: Pick<LaterFeatures, 'forgetTracks' | 'takeInMarkers' | 'writeBackMarkers'>;
}

export function setupTrackHandlers(services: TrackServices): void {
  const { tracks, trackRecords, trackMatching, metadataScanner, libraryScan, deletion } = services;

  // There is no failedAnswer here on purpose of the caller: a failed read arrives as a rejection
  // and cannot be taken for an empty library.
  handleWithAuth('track:getAll', (_request, options) => trackRecords.getAllTracks(options), {
    failure: 'Error getting all tracks:',
  });
  handleWithAuth('track:getById', (_request, id) => trackRecords.getTracksByIds([id])[0] ?? null, {
    failure: (id) => `Error getting track ${id}:`,
  });
  handleWithAuth('track:getByFolder', (_request, folderId) => trackRecords.getTracksByFolder(folderId), {
    failure: 'Error getting tracks by folder:',
  });
  handleWithAuth('track:getByGenre', (_request, genre) => trackRecords.getTracksByGenre(genre), {
    failure: 'Error getting tracks by genre:',
  });
  // A playlist asks for hundreds of tracks at once.
  const countFailure = createWindowedThrottle(60_000);
  handleWithAuth(
    'track:match',
    async (_request, query) => {
      // Other fields, such as a bpm alone, are not enough to look for a track. Empty strings count
      // as absent.
      if (!query.artist && !query.title && !query.term) return [];
      const matches = await trackMatching.matchTracks(query, 100);
      // The doubt belongs to the match and is not part of the stored record, so it is carried over
      // by id. The answer has the order of the records, not that of the matches.
      const doubtful = new Set(matches.filter(({ isDoubtful }) => isDoubtful).map(({ id }) => id));
      const records = trackRecords.getTracksByIds(matches.map(({ id }) => id));
      return records.map((record) => (doubtful.has(record.id) ? { ...record, isDoubtful: true } : record));
    },
    {
      failure(query) {
        // Each failure is counted, also when it yields no message. Of 100 failures within a
        // minute, numbers 1 to 20, 50 and 100 give a text.
        const { log, count } = countFailure(Date.now());
        return log ? `[track-match] TRACK_MATCH failed (#${count} this window)${describeQuery(query)}` : undefined;
      },
    },
  );

  handleWithAuth('track:getCount', () => tracks.getTrackCounts(), { failure: 'Error getting track counts:' });
  handleWithAuth(
    'track:getCountByFolder',
    (_request, folderId) => {
      const { count, lastUpdated } = countsOf(tracks)(folderId);
      return { count, lastUpdated };
    },
    { failure: 'Error getting track count by folder:' },
  );
  // countsOf runs once, before map begins, so a single query serves all the folders. Calling it
  // inside a callback would repeat that query for each folder.
  handleWithAuth('track:getCountByFoldersBulk', (_request, folderIds) => folderIds.map(countsOf(tracks)), {
    failure: 'Error getting bulk track counts by folders:',
  });

  // A batch size of 0 is passed on as undefined, like one that was not given.
  const readTags = (batchSize: number | undefined) =>
    inBackground('during metadata scanning', () =>
      metadataScanner.startScanning({ batchSize: batchSize || undefined }),
    );
  handleWithAuth('metadata:scanStart', (_request, batchSize) => {
    readTags(batchSize);
    return true;
  });
  handleWithAuth(
    'metadata:rescan',
    async (_request, batchSize) => {
      // Awaited before the scan starts, because tracks that still have a reading time do not count
      // as waiting to be read.
      await tracks.resetScannedAt();
      readTags(batchSize);
      return true;
    },
    { failure: 'Error starting metadata rescan:', failedAnswer: false },
  );
  handleWithAuth(
    'track:rescanTags',
    async (_request, id) => {
      // Checked first, so that an unknown id and an unreadable file are refused for different
      // reasons.
      if (!tracks.getTrackById(id)) throw new Refusal('no-track', { id });
      const isRead = await metadataScanner.scanSingleTrack(id);
      const [record] = trackRecords.getTracksByIds([id]);
      // The record is checked too, since the track may have left the library while its file was
      // being read.
      if (!isRead || !record) throw new Refusal('tags-not-read', { id });
      return record;
    },
    { failure: (id) => `Error rescanning tags for track ${id}:` },
  );

  handleWithAuth('track:openInExplorer', (_request, filePath, trackId) => showFile(tracks, filePath, trackId), {
    failure: 'Error opening file explorer:',
    failedAnswer: false,
  });
  handleWithAuth(
    'track:setColor',
    async (_request, id, color) => {
      // An empty string means the same as no colour: the present one is removed.
      const isStored = await setColor(services, id, color || undefined);
      return (isStored && trackRecords.getTracksByIds([id])[0]) || null;
    },
    { failure: (id) => `Error setting color for track ${id}:`, failedAnswer: null },
  );

  handleWithAuth('track:delete', (_request, id) => tracks.deleteTrack(id), {
    failure: (id) => `Error deleting track ${id}:`,
    failedAnswer: false,
  });
  handleWithAuth(
    'track:deleteFromDisk',
    async (_request, id) => {
      const { success } = await deletion.fileDeleter.softDelete(id, 'my_music');
      return success;
    },
    { failure: (id) => `Error deleting track ${id} from disk:`, failedAnswer: false },
  );
  handleWithAuth(
    'library:reset',
    async () => {
      // Jobs are stopped meanwhile, so that none of them adds rows while the tables are emptied.
      // If this throws, the steps below are not reached.
      await jobs.whileStopped(() => emptyLibrary(AppDataSource));
      // New folders and tracks are numbered from 1 again, so anything remembered under an old id
      // would seem to belong to a new one.
      services.volumes.detection.forgetDrives();
      libraryScan.reset();
      services.later.forgetTracks?.();
      logger.info('Library reset: All data deleted from database');
      return true;
    },
    { failure: 'Error resetting library:', failedAnswer: false },
  );
}

/**
 * Takes the counts of all folders at once and returns a lookup into them. The lookup does not
 * follow later changes, so it is made anew for each request.
 */
function countsOf(tracks: TrackRepository): (folderId: number) => FolderTrackCount {
  const counts = new Map(tracks.getCountsByFolder().map((count) => [count.folderId, count]));
  // A folder without an entry has no tracks to count and gets zero.
  return (folderId) => counts.get(folderId) ?? { folderId, count: 0, lastUpdated: null };
}

/** Shows a file in the system's file manager. What comes to light about the file goes into the library. */
async function showFile(tracks: TrackRepository, filePath: string, trackId?: number): Promise<boolean> {
  // An empty path stays empty here, which lets the message below tell a missing path from a
  // refused one.
  const path = filePath && openablePath(filePath);
  if (!path) {
    logger.error(`Cannot open file explorer: ${filePath ? 'Invalid or unsafe' : 'No'} file path provided`);
    return false;
  }
  const isThere = await askDrive(path, () => exists(path));
  const track = trackId ? tracks.getTrackById(trackId) : null;
  // Equal values contradict each other: missing and there, or not missing and not there. The flag
  // is then set to the opposite of isThere, before the early return, so a file that is gone is
  // recorded as well.
  if (track && track.isMissing === isThere) await tracks.updateTracksMissingBulk([track.id], !isThere);
  if (!isThere) {
    logger.error(`Cannot open file explorer: File does not exist at path: ${path}`);
    return false;
  }
  await desktopShell().desktop.showInFileManager(path);
  logger.info(`Opened file explorer and selected: ${path}`);
  return true;
}

async function setColor({ tracks, later }: TrackServices, id: number, color: string | undefined): Promise<boolean> {
  // Undefined passes this check, as it stands for removing the colour.
  if (color && !/^#[0-9a-f]{6}$/i.test(color)) {
    logger.warn(`Invalid color format: ${color}`);
    return false;
  }
  // The present tags are needed because the colour is stored together with them. Where they are
  // null, the colour becomes the sole tag.
  const track = tracks.getTrackById(id);
  if (!track) return false;
  // It does not count as tags that were read: a track may get its colour while its file still waits for that.
  AppDataSource.transaction(() => tracks.storeEditedTags([{ id, tags: { ...track.tags, color } }]));
  // The colour is in the library by now, so trouble with Serato's data does not undo it or turn
  // the answer into a failure.
  try {
    // Comes before the colour is set, so that the new colour is applied to markers already taken
    // in.
    await later.takeInMarkers?.(id);
    const isInSerato = setSeratoColor(AppDataSource, id, color);
    // Nothing is written back unless setSeratoColor reports that it stored the colour.
    if (isInSerato) later.writeBackMarkers?.(id);
  } catch (error) {
    logger.debug(`Non-fatal: Could not write color to Serato for track ${id}:`, error);
  }
  return true;
}
