import { failureOf, isRefusal } from '../../../common/failures';
import { IDLE_LIBRARY_SCAN, type LibraryScanProgress } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import { inBackground } from '../../in-background';
import { jobs, StoppedError, throttled } from '../../jobs';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { FolderRepository, FolderWithVolume } from '../folders/folder-repository';
import type { TrackRepository } from '../tracks/track-repository';
import type { FolderScanner, FolderScanProgress } from './folder-scan';
import type { MetadataScanner } from './metadata-scanner';

interface LibraryScanOptions {
  /** Reads every file again, not only what is new or has changed. */
  forceRescan?: boolean;
  skipModificationCheck?: boolean;
  /** The caller looks after the DJ programs, the fingerprints and the duplicates himself. */
  skipPostScanTriggers?: boolean;
}

const SEND_INTERVAL_MS = 100;
const POLL_INTERVAL_MS = 250;
const MOST_ERRORS = 50;

interface Collaborators {
  folders: Pick<FolderRepository, 'getAllFolders' | 'getFolderById'>;
  tracks: Pick<TrackRepository, 'getTrackCounts' | 'resetScannedAt'>;
  folderScanner: Pick<FolderScanner, 'scanFolder'>;
  metadataScanner: Pick<MetadataScanner, 'startScanning' | 'setSuppressDuplicateScan'>;
  later: LaterFeatures;
}

/** Brings the whole library up to date, or some of its folders: first the files, then their tags. One at a time. */
export class LibraryScan {
  readonly #library: Collaborators;
  #progress: LibraryScanProgress = IDLE_LIBRARY_SCAN;
  readonly #send = throttled(
    (progress: LibraryScanProgress) => sendToMainWindow('library:scanProgress', progress),
    SEND_INTERVAL_MS,
  );
  /** Songs that this scan has left out, since they would have to be downloaded. */
  #onlineOnly = 0;
  /** There while a scan runs. */
  #stop: AbortController | undefined;

  constructor(library: Collaborators) {
    this.#library = library;
  }

  get status(): LibraryScanProgress {
    return this.#progress;
  }

  isLibraryScanningActive(): boolean {
    return this.#stop !== undefined;
  }

  /** Resolves when the scan has ended: true when it came to its end, false when it was refused, stopped or failed. */
  async startLibraryScan(folderIds: number[] = [], options: LibraryScanOptions = {}): Promise<boolean> {
    if (this.#stop) {
      logger.warn('⚠️ Library scan already in progress, ignoring request');
      return false;
    }
    this.#stop = new AbortController();
    try {
      await jobs.run((signal) => this.#scan(folderIds, options, signal), this.#stop.signal);
    } catch (error) {
      if (!(error instanceof StoppedError)) logger.error('❌ Error during library scan:', error);
      this.#update({ scanning: false, phase: 'idle' }, true);
      return false;
    } finally {
      this.#stop = undefined;
    }
    logger.info('✅ Unified Library Scan Complete');
    if (!options.skipPostScanTriggers) this.#library.later.followScan?.('library');
    return true;
  }

  /** Ends a running scan at its next step. The window sees it end at once. */
  stopLibraryScan(): void {
    this.#stop?.abort(new StoppedError());
    this.#update({ scanning: false }, true);
  }

  /** Lets the folders that are still to come pass without a look at modification times. */
  skipModificationCheck(): boolean {
    if (!this.#progress.scanning) return false;
    logger.info('⏭️ User skipped modification check — remaining folders will skip stat checks');
    this.#update({ skipModificationCheck: true }, true);
    return true;
  }

  /** Forgets the last scan, when nothing is left of what it has found. */
  reset(): void {
    this.#progress = IDLE_LIBRARY_SCAN;
    this.#update({}, true);
  }

  async #scan(folderIds: number[], options: LibraryScanOptions, signal: AbortSignal): Promise<void> {
    const { forceRescan, skipModificationCheck = false } = options;
    const start = new Date();
    const target =
      folderIds.length > 0 ? `${folderIds.length} specific folder(s): [${folderIds.join(', ')}]` : 'all folders';
    logger.info(`🚀 Starting library scan for ${target}`);
    const chosen = { isSpecificFolderScan: folderIds.length > 0, specificFolderIds: folderIds, skipModificationCheck };
    this.#progress = IDLE_LIBRARY_SCAN;
    this.#update({ ...chosen, scanning: true, phase: 'folders' }, true);
    const readableIds = await this.#scanFoldersPhase(this.#onlineFolders(folderIds), signal);
    // What is known of files that cannot be reached now stays known. New ones may have been read since the scan began.
    if (forceRescan && readableIds.length > 0) {
      const count = await this.#library.tracks.resetScannedAt(readableIds, start);
      logger.info(`🔄 Force rescan: reset scannedAt for ${count} tracks`);
    }
    await this.#scanMetadataPhase(signal);
    const lastScanTime = new Date().toISOString();
    this.#update({ scanning: false, phase: 'complete', overallProgress: 100, phaseProgress: 100, lastScanTime }, true);
  }

  #onlineFolders(folderIds: number[]): FolderWithVolume[] {
    const all = this.#library.folders.getAllFolders();
    const chosen = folderIds.length > 0 ? all.filter(({ id }) => folderIds.includes(id)) : all;
    const online = chosen.filter(({ isVolumeOnline }) => isVolumeOnline);
    const skipped = chosen.filter(({ isVolumeOnline }) => !isVolumeOnline);
    const volumes = new Set(skipped.map(({ volumeId }) => volumeId));
    if (skipped.length > 0) logger.info(`📁 Skipped ${skipped.length} folder(s) on ${volumes.size} offline volume(s)`);
    return online;
  }

  /** Yields the ids of the folders that could be read. */
  async #scanFoldersPhase(folders: FolderWithVolume[], signal: AbortSignal): Promise<number[]> {
    logger.info('📁 Starting Phase 1: Folder Scanning');
    this.#update({ currentPhase: 1, totalFolders: folders.length }, true);
    this.#onlineOnly = 0;
    const readableIds: number[] = [];
    for (const folder of folders) {
      signal.throwIfAborted();
      const end = await this.#scanFolder(folder, signal);
      if (end === 'read') readableIds.push(folder.id);
      const { scannedFolders, totalFolders } = this.#progress;
      this.#update({
        ...(end === 'gone' ? { totalFolders: Math.max(1, totalFolders - 1) } : { scannedFolders: scannedFolders + 1 }),
        folderSubPhase: undefined,
        tracksChecked: undefined,
        totalTracksToCheck: undefined,
      });
      this.#updateFolderProgress(0, true);
    }
    if (this.#onlineOnly > 0) this.#advise(new Refusal('online-only', { count: this.#onlineOnly }));
    this.#update({ currentFolderPath: null, phaseProgress: 100, overallProgress: 50 }, true);
    const { scannedFolders, tracksFound } = this.#progress;
    logger.info(`📁 Phase 1 Complete: Scanned ${scannedFolders} folders, found ${tracksFound} tracks`);
    return readableIds;
  }

  /** A folder is gone that has left the library since the scan began, or is leaving it. */
  async #scanFolder({ id, path }: FolderWithVolume, signal: AbortSignal): Promise<'read' | 'failed' | 'gone'> {
    if (!this.#library.folders.getFolderById(id)) return 'gone';
    this.#update({ currentFolderPath: path }, true);
    const { skipModificationCheck } = this.#progress;
    const onProgress = (progress: FolderScanProgress) => this.#followFolder(progress);
    try {
      const { misnamed, onlineOnly } = await this.#library.folderScanner.scanFolder(id, path, {
        skipModificationCheck,
        onProgress,
        signal,
      });
      this.#onlineOnly += onlineOnly;
      for (const name of misnamed) this.#addError(`This name cannot be read, since it is not UTF-8: ${name}`);
    } catch (error) {
      signal.throwIfAborted();
      if (error instanceof StoppedError) return 'gone';
      const text = `Error scanning ${path}: ${error instanceof Error ? error.message : error}`;
      logger.error(`📁 ${text}`);
      this.#addError(text);
      if (isRefusal(error, 'folder-forbidden')) this.#advise(error);
      return 'failed';
    }
    return 'read';
  }

  #advise(error: unknown): void {
    this.#update({ advice: [...this.#progress.advice, failureOf(error)] });
  }

  #addError(text: string): void {
    this.#update({ errors: [...this.#progress.errors, text].slice(0, MOST_ERRORS) });
  }

  #followFolder(progress: FolderScanProgress): void {
    if ('subPhase' in progress) {
      const { tracksChecked, totalTracksToCheck } = progress;
      this.#update({ folderSubPhase: 'checking', tracksChecked, totalTracksToCheck });
      this.#updateFolderProgress(0.5 + (0.5 * tracksChecked) / Math.max(1, totalTracksToCheck));
      return;
    }
    const tracksFound = this.#progress.tracksFound + progress.filesProcessed;
    this.#update({ folderSubPhase: 'scanning', tracksFound });
    this.#updateFolderProgress(0.25);
  }

  /** With the part of the current folder that is done. */
  #updateFolderProgress(fraction: number, isForced = false): void {
    const { scannedFolders, totalFolders } = this.#progress;
    const phaseProgress = Math.round(((scannedFolders + fraction) / totalFolders) * 100);
    this.#update({ phaseProgress, overallProgress: Math.round(phaseProgress / 2) }, isForced);
  }

  async #scanMetadataPhase(signal: AbortSignal): Promise<void> {
    const { total, scanned } = this.#library.tracks.getTrackCounts();
    if (this.#progress.tracksFound === 0 && scanned === total) {
      logger.info('🎵 Skipping Phase 2: No tracks found to scan');
      return;
    }
    logger.info('🎵 Starting Phase 2: Metadata Scanning');
    this.#update({ phase: 'metadata', currentPhase: 2 });
    this.#updateMetadataProgress(true);
    // Duplicates are looked for after the fingerprints, which follow this scan.
    this.#library.metadataScanner.setSuppressDuplicateScan(true);
    const lookAgain = () => inBackground('polling metadata scan progress', () => this.#updateMetadataProgress());
    const poll = setInterval(lookAgain, POLL_INTERVAL_MS);
    try {
      await this.#library.metadataScanner.startScanning({ signal });
    } finally {
      clearInterval(poll);
      this.#library.metadataScanner.setSuppressDuplicateScan(false);
    }
    this.#updateMetadataProgress();
    const { scannedTracks, totalTracks, phaseProgress } = this.#progress;
    const all = `${scannedTracks}/${totalTracks} total, ${phaseProgress}% overall`;
    logger.info(`🎵 Phase 2 Complete: Scanned ${scannedTracks - scanned} new tracks (${all})`);
  }

  #updateMetadataProgress(isForced = false): void {
    const { total, scanned } = this.#library.tracks.getTrackCounts();
    const phaseProgress = total > 0 ? Math.round((scanned / total) * 100) : 100;
    const overallProgress = Math.round(50 + phaseProgress / 2);
    this.#update({ totalTracks: total, scannedTracks: scanned, phaseProgress, overallProgress }, isForced);
  }

  /** Every change reaches the window, though small ones only with the next that is due. */
  #update(change: Partial<LibraryScanProgress>, isForced = false): void {
    this.#progress = { ...this.#progress, ...change };
    this.#send(this.#progress);
    if (isForced) this.#send.flush();
  }
}
