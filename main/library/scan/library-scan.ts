import { IDLE_LIBRARY_SCAN, type LibraryScanProgress } from '../../../common/library';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { withTimeLimit } from '../concurrency';
import type { FolderRepository, FolderWithVolume } from '../folders/folder-repository';
import type { TrackRepository } from '../tracks/track-repository';
import type { FolderScanner, FolderScanProgress } from './folder-scan';
import type { MetadataScanner } from './metadata-scanner';

export interface LibraryScanOptions {
  /** Reads every file again, not only what is new or has changed. */
  forceRescan?: boolean;
  skipModificationCheck?: boolean;
  /** For a caller who sees himself to what follows a scan. */
  skipPostScanTriggers?: boolean;
}

const SEND_INTERVAL = 100;
const POLL_INTERVAL = 250;
const MOST_ERRORS = 50;
const FINGERPRINT_LIMIT = 30 * 60_000;

/** Brings the whole library up to date, or some of its folders: first the files, then their tags. One at a time. */
export class LibraryScan {
  private progress: LibraryScanProgress = structuredClone(IDLE_LIBRARY_SCAN);
  private run: Promise<boolean> | undefined;
  /** Held by a running scan, and by work that no scan may disturb. */
  private isLocked = false;
  private shouldStop = false;
  private currentFolder: number | undefined;
  /** Kept for as long as ids are not given out anew: a folder is scanned no more from the moment it begins to go. */
  private readonly removedFolders = new Set<number>();
  private lastSend = 0;

  constructor(
    private readonly folders: Pick<FolderRepository, 'getAllFolders'>,
    private readonly tracks: TrackRepository,
    private readonly folderScanner: FolderScanner,
    private readonly metadataScanner: MetadataScanner,
    private readonly later: LaterFeatures = {},
  ) {}

  get status(): LibraryScanProgress {
    return this.progress;
  }

  isLibraryScanningActive(): boolean {
    return this.isLocked;
  }

  /** Resolves when the scan has ended: true when it came to its end, false when it was refused, stopped or failed. */
  async startLibraryScan(folderIds: number[] = [], options: LibraryScanOptions = {}): Promise<boolean> {
    if (this.isLocked) {
      logger.warn('⚠️ Library scan already in progress, ignoring request');
      return false;
    }
    this.isLocked = true;
    this.run = this.scan(folderIds, options);
    try {
      return await this.run;
    } finally {
      this.run = undefined;
      this.isLocked = false;
    }
  }

  /** Ends a running scan at its next step. The window sees it end at once. */
  stopLibraryScan(): void {
    this.shouldStop = true;
    if (this.currentFolder !== undefined) void this.folderScanner.stopScans(this.currentFolder);
    if (this.progress.phase === 'metadata') void this.metadataScanner.stopScanning();
    this.update({ scanning: false }, true);
  }

  /** Lets the folders that are still to come pass without a look at modification times. */
  skipModificationCheck(): boolean {
    if (!this.progress.scanning) return false;
    logger.info('⏭️ User skipped modification check — remaining folders will skip stat checks');
    this.update({ skipModificationCheck: true }, true);
    return true;
  }

  /** Resolves when no scan works on that folder any more, nor will. */
  async notifyFolderRemoved(folderId: number): Promise<void> {
    this.removedFolders.add(folderId);
    await this.folderScanner.stopScans(folderId);
  }

  /** Stops everything that reads files into the library, and keeps it from starting again until the work is done. */
  async whileStopped(work: () => void): Promise<void> {
    while (this.run) {
      this.stopLibraryScan();
      await this.run;
    }
    this.isLocked = true;
    try {
      await this.folderScanner.stopScans();
      await this.metadataScanner.stopScanning();
      work();
      this.removedFolders.clear();
      this.reset({});
    } finally {
      this.isLocked = false;
    }
  }

  private async scan(folderIds: number[], options: LibraryScanOptions): Promise<boolean> {
    const { forceRescan, skipModificationCheck = false, skipPostScanTriggers } = options;
    const target =
      folderIds.length > 0 ? `${folderIds.length} specific folder(s): [${folderIds.join(', ')}]` : 'all folders';
    logger.info(`🚀 Starting library scan for ${target}`);
    this.shouldStop = false;
    const chosen = { isSpecificFolderScan: folderIds.length > 0, specificFolderIds: folderIds, skipModificationCheck };
    this.reset({ ...chosen, scanning: true, phase: 'folders' });
    try {
      const folders = this.onlineFolders(folderIds);
      await this.scanFoldersPhase(folders);
      if (this.shouldStop) return this.endStopped();
      if (forceRescan && folders.length > 0) {
        const count = await this.tracks.resetScannedAt(folders.map(({ id }) => id));
        logger.info(`🔄 Force rescan: reset scannedAt for ${count} tracks`);
      }
      await this.scanMetadataPhase();
      if (this.shouldStop) return this.endStopped();
    } catch (error) {
      logger.error('❌ Error during library scan:', error);
      return this.endStopped();
    }
    const lastScanTime = new Date().toISOString();
    this.update({ scanning: false, phase: 'complete', overallProgress: 100, phaseProgress: 100, lastScanTime }, true);
    logger.info('✅ Unified Library Scan Complete');
    if (!skipPostScanTriggers) this.startFollowers();
    return true;
  }

  private endStopped(): false {
    this.update({ scanning: false, phase: 'idle' }, true);
    return false;
  }

  private onlineFolders(folderIds: number[]): FolderWithVolume[] {
    const all = this.folders.getAllFolders();
    const chosen = folderIds.length > 0 ? all.filter(({ id }) => folderIds.includes(id)) : all;
    const online = chosen.filter(({ isVolumeOnline }) => isVolumeOnline);
    const skipped = chosen.filter(({ isVolumeOnline }) => !isVolumeOnline);
    const volumes = new Set(skipped.map(({ volumeId }) => volumeId));
    if (skipped.length > 0) logger.info(`📁 Skipped ${skipped.length} folder(s) on ${volumes.size} offline volume(s)`);
    return online;
  }

  private async scanFoldersPhase(folders: FolderWithVolume[]): Promise<void> {
    logger.info('📁 Starting Phase 1: Folder Scanning');
    this.update({ currentPhase: 1, totalFolders: folders.length }, true);
    for (const folder of folders) {
      if (this.shouldStop) return;
      if (!this.removedFolders.has(folder.id)) await this.scanFolder(folder);
      const isRemoved = this.removedFolders.has(folder.id);
      const { scannedFolders, totalFolders } = this.progress;
      this.update({
        ...(isRemoved ? { totalFolders: Math.max(1, totalFolders - 1) } : { scannedFolders: scannedFolders + 1 }),
        folderSubPhase: undefined,
        tracksChecked: undefined,
        totalTracksToCheck: undefined,
      });
      this.updateFolderProgress(0, true);
    }
    this.update({ currentFolderPath: null, phaseProgress: 100, overallProgress: 50 }, true);
    const { scannedFolders, tracksFound } = this.progress;
    logger.info(`📁 Phase 1 Complete: Scanned ${scannedFolders} folders, found ${tracksFound} tracks`);
  }

  private async scanFolder({ id, path }: FolderWithVolume): Promise<void> {
    this.update({ currentFolderPath: path }, true);
    const { skipModificationCheck } = this.progress;
    this.currentFolder = id;
    try {
      await this.folderScanner.scanFolder(id, path, {
        skipModificationCheck,
        onProgress: (progress) => this.followFolder(progress),
      });
    } catch (error) {
      const text = `Error scanning ${path}: ${error instanceof Error ? error.message : error}`;
      logger.error(`📁 ${text}`);
      this.update({ errors: [...this.progress.errors, text].slice(0, MOST_ERRORS) });
    } finally {
      this.currentFolder = undefined;
    }
  }

  private followFolder(progress: FolderScanProgress): void {
    if ('subPhase' in progress) {
      const { tracksChecked, totalTracksToCheck } = progress;
      this.update({ folderSubPhase: 'checking', tracksChecked, totalTracksToCheck });
      this.updateFolderProgress(0.5 + (0.5 * tracksChecked) / Math.max(1, totalTracksToCheck));
      return;
    }
    const tracksFound = this.progress.tracksFound + progress.filesProcessed;
    this.update({ folderSubPhase: 'scanning', tracksFound });
    this.updateFolderProgress(0.25);
  }

  /** With the part of the current folder that is done. */
  private updateFolderProgress(fraction: number, force = false): void {
    const { scannedFolders, totalFolders } = this.progress;
    const phaseProgress = Math.round(((scannedFolders + fraction) / totalFolders) * 100);
    this.update({ phaseProgress, overallProgress: Math.round(phaseProgress / 2) }, force);
  }

  private async scanMetadataPhase(): Promise<void> {
    const { total, scanned } = this.tracks.getTrackCounts();
    if (this.progress.tracksFound === 0 && scanned === total) {
      logger.info('🎵 Skipping Phase 2: No tracks found to scan');
      return;
    }
    logger.info('🎵 Starting Phase 2: Metadata Scanning');
    this.update({ phase: 'metadata', currentPhase: 2 });
    this.updateMetadataProgress(true);
    // Duplicates are looked for after the fingerprints, which follow this scan.
    this.metadataScanner.setSuppressDuplicateScan(true);
    const poll = setInterval(() => this.updateMetadataProgress(), POLL_INTERVAL);
    try {
      await this.metadataScanner.startScanning();
    } finally {
      clearInterval(poll);
      this.metadataScanner.setSuppressDuplicateScan(false);
    }
    this.updateMetadataProgress();
    const { scannedTracks, totalTracks, phaseProgress } = this.progress;
    const all = `${scannedTracks}/${totalTracks} total, ${phaseProgress}% overall`;
    logger.info(`🎵 Phase 2 Complete: Scanned ${scannedTracks - scanned} new tracks (${all})`);
  }

  private updateMetadataProgress(force = false): void {
    const { total, scanned } = this.tracks.getTrackCounts();
    const phaseProgress = total > 0 ? Math.round((scanned / total) * 100) : 100;
    const overallProgress = Math.round(50 + phaseProgress / 2);
    this.update({ totalTracks: total, scannedTracks: scanned, phaseProgress, overallProgress }, force);
  }

  /** They run beside whatever comes next; how they end does not change the scan's result. */
  private startFollowers(): void {
    const { syncDjPrograms, generateFingerprints, scanForDuplicates } = this.later;
    const warn = (failure: string) => (error: unknown) => logger.warn(failure, error);
    syncDjPrograms?.().then(({ tracksMatched, cuePointsImported, loopsImported }) => {
      const imported = `imported ${cuePointsImported} cue points, ${loopsImported} loops`;
      logger.info(`🎧 Post-scan DJ sync complete: matched ${tracksMatched} tracks, ${imported}`);
    }, warn('🎧 Post-scan DJ sync failed:'));
    const fingerprints = Promise.resolve(generateFingerprints?.());
    withTimeLimit(fingerprints, FINGERPRINT_LIMIT, 'Fingerprint poll timed out after 30 minutes')
      .catch(warn('🔊 Failed to trigger fingerprint generation:'))
      .then(() => scanForDuplicates?.('post-fingerprint'))
      .catch(warn('🔍 Duplicate scan after the library scan:'));
  }

  private reset(start: Partial<LibraryScanProgress>): void {
    this.progress = structuredClone(IDLE_LIBRARY_SCAN);
    this.update(start, true);
  }

  /** Every change reaches the window, though small ones only with the next that is due. */
  private update(change: Partial<LibraryScanProgress>, force = false): void {
    this.progress = { ...this.progress, ...change };
    if (!force && Date.now() - this.lastSend < SEND_INTERVAL) return;
    this.lastSend = Date.now();
    sendToMainWindow('library:scanProgress', this.progress);
  }
}
