import type { FolderTrackCount } from '../../../common/library';
import { desktopShell } from '../../../platform/desktop-shell';
import { AppDataSource } from '../../database/data-source';
import { setSeratoColor } from '../../dj/serato/marker-store';
import { exists } from '../../files/not-found';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import { handleWithAuth } from '../../shell/requests';
import { orElse } from '../attempt';
import type { FileDeleter } from '../deletion/file-deleter';
import type { LibraryScan } from '../scan/library-scan';
import type { MetadataScanner } from '../scan/metadata-scanner';
import { emptyLibrary } from './library-reset';
import { openablePath } from './openable-path';
import type { TrackMatching } from './track-matching';
import type { TrackRecords } from './track-records';
import type { TrackRepository } from './track-repository';

interface TrackServices {
  tracks: TrackRepository;
  trackRecords: TrackRecords;
  trackMatching: TrackMatching;
  metadataScanner: MetadataScanner;
  libraryScan: LibraryScan;
  deletion: { fileDeleter: FileDeleter };
  later: Pick<LaterFeatures, 'writeBackMarkers'>;
}

export function setupTrackHandlers(services: TrackServices): void {
  const { tracks, trackRecords, trackMatching, metadataScanner, libraryScan, deletion } = services;

  handleWithAuth('track:getAll', async (_request, options) => {
    try {
      return await trackRecords.getAllTracks(options);
    } catch (error) {
      logger.error('Error getting all tracks:', error);
      // An empty list would say that the library is empty.
      throw error;
    }
  });
  handleWithAuth('track:getById', (_request, id) =>
    orElse(`Error getting track ${id}:`, null, () => trackRecords.getTracksByIds([id])[0] ?? null),
  );
  handleWithAuth('track:getByFolder', (_request, folderId) =>
    orElse('Error getting tracks by folder:', [], () => trackRecords.getTracksByFolder(folderId)),
  );
  handleWithAuth('track:getByGenre', (_request, genre) =>
    orElse('Error getting tracks by genre:', [], () => trackRecords.getTracksByGenre(genre)),
  );
  handleWithAuth('track:match', async (_request, query) => {
    if (!query.artist && !query.title && !query.term) return [];
    const matches = await trackMatching.matchTracks(query, 100);
    return trackRecords.getTracksByIds(matches.map(({ id }) => id));
  });

  handleWithAuth('track:getCount', () => tracks.getTrackCounts());
  handleWithAuth('track:getCountByFolder', (_request, folderId) =>
    orElse('Error getting track count by folder:', { count: 0, lastUpdated: null }, () => {
      const { count, lastUpdated } = countsOf(tracks)(folderId);
      return { count, lastUpdated };
    }),
  );
  handleWithAuth('track:getCountByFoldersBulk', (_request, folderIds) =>
    orElse('Error getting bulk track counts by folders:', [], () => folderIds.map(countsOf(tracks))),
  );

  handleWithAuth('metadata:scanStart', (_request, batchSize) => {
    void metadataScanner.startScanning(batchSize || undefined);
    return true;
  });
  handleWithAuth('metadata:rescan', (_request, batchSize) =>
    orElse('Error starting metadata rescan:', false, async () => {
      await tracks.resetScannedAt();
      void metadataScanner.startScanning(batchSize || undefined);
      return true;
    }),
  );
  handleWithAuth('track:rescanTags', async (_request, id) => {
    try {
      if (!tracks.getTrackById(id)) throw new Error(`Track with ID ${id} not found`);
      const isRead = await metadataScanner.scanSingleTrack(id);
      const [record] = trackRecords.getTracksByIds([id]);
      if (!isRead || !record) throw new Error(`Failed to rescan tags for track ${id}`);
      return record;
    } catch (error) {
      logger.error(`Error rescanning tags for track ${id}:`, error);
      throw error;
    }
  });

  handleWithAuth('track:openInExplorer', (_request, filePath, trackId) =>
    orElse('Error opening file explorer:', false, () => showFile(tracks, filePath, trackId)),
  );
  handleWithAuth('track:setColor', (_request, id, color) =>
    orElse(`Error setting color for track ${id}:`, null, () => {
      const isStored = setColor(services, id, color || undefined);
      return (isStored && trackRecords.getTracksByIds([id])[0]) || null;
    }),
  );

  handleWithAuth('track:delete', (_request, id) => tracks.deleteTrack(id));
  handleWithAuth('track:deleteFromDisk', async (_request, id) => {
    const { success } = await deletion.fileDeleter.softDelete(id, 'my_music');
    return success;
  });
  handleWithAuth('library:reset', () =>
    orElse('Error resetting library:', false, async () => {
      await libraryScan.whileStopped(() => emptyLibrary(AppDataSource));
      logger.info('Library reset: All data deleted from database');
      return true;
    }),
  );
}

function countsOf(tracks: TrackRepository): (folderId: number) => FolderTrackCount {
  const counts = new Map(tracks.getCountsByFolder().map((count) => [count.folderId, count]));
  return (folderId) => counts.get(folderId) ?? { folderId, count: 0, lastUpdated: null };
}

/** Shows a file in the system's file manager. What comes to light about the file goes into the library. */
async function showFile(tracks: TrackRepository, filePath: string, trackId?: number): Promise<boolean> {
  const path = filePath && openablePath(filePath);
  if (!path) {
    logger.error(`Cannot open file explorer: ${filePath ? 'Invalid or unsafe' : 'No'} file path provided`);
    return false;
  }
  const isThere = await exists(path);
  const track = trackId ? tracks.getTrackById(trackId) : null;
  if (track && track.isMissing === isThere) await tracks.updateTracksMissingBulk([track.id], !isThere);
  if (!isThere) {
    logger.error(`Cannot open file explorer: File does not exist at path: ${path}`);
    return false;
  }
  await desktopShell().desktop.showInFileManager(path);
  logger.info(`Opened file explorer and selected: ${path}`);
  return true;
}

function setColor({ tracks, later }: TrackServices, id: number, color: string | undefined): boolean {
  if (color && !/^#[0-9a-f]{6}$/i.test(color)) {
    logger.warn(`Invalid color format: ${color}`);
    return false;
  }
  const track = tracks.getTrackById(id);
  if (!track || !tracks.updateTrackTags(id, { ...track.tags, color })) return false;
  const isInSerato = setSeratoColor(AppDataSource, id, color);
  if (isInSerato) later.writeBackMarkers?.(id);
  return true;
}
