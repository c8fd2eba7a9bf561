import { AppDataSource, type DataSource } from '../../database/data-source';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { commitSeratoMarkers } from '../../dj/serato/marker-store';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { FileReading } from '../tags/file-reading';
import type { TagReaders } from '../tags/tag-readers';
import type { TrackRepository, TrackTagsUpdate, UnreadTrack } from '../tracks/track-repository';
import type { ScanFollowers } from './scan-followers';

interface ReadTrack extends UnreadTrack {
  reading: FileReading;
}

const BATCH_SIZE = 200;
const BACKFILL_BATCH_SIZE = 100;
const REPORT_INTERVAL = 1000;

/** Keeps the library's tags in step with the files: the one reader for the whole application. */
export class MetadataScanner {
  private pass: Promise<void> | undefined;
  private isWanted = false;
  private shouldStop = false;
  private suppressDuplicateScan = false;
  private progress = { totalTracks: 0, scannedTracks: 0 };
  private lastReport = 0;

  constructor(
    private readonly tracks: TrackRepository,
    private readonly readers: Pick<TagReaders, 'read'>,
    private readonly followers: ScanFollowers = {},
    private readonly db: DataSource = AppDataSource,
  ) {}

  /** Set by whoever has a duplicate scan follow on his own. */
  setSuppressDuplicateScan(flag: boolean): void {
    this.suppressDuplicateScan = flag;
  }

  /**
   * Reads every track that was never read or has changed. A pass that is under way may be past the tracks that this
   * call is about, so it then begins once more. Resolves when there is nothing left, or after `stopScanning`.
   */
  startScanning(batchSize = BATCH_SIZE): Promise<void> {
    this.isWanted = true;
    this.pass ??= this.run(batchSize).finally(() => {
      this.pass = undefined;
    });
    return this.pass;
  }

  /** Ends the pass after its current batch. Resolves when it has ended. */
  async stopScanning(): Promise<void> {
    this.isWanted = false;
    this.shouldStop = true;
    await this.pass;
  }

  /** Reads one track now. False when its file could not be understood or asked for: the next pass tries again. */
  async scanSingleTrack(id: number): Promise<boolean> {
    const track = this.tracks.getTrackFile(id);
    if (!track) return false;
    this.tracks.markUnread(id);
    const reading = await this.readers.read(track);
    if (reading.state === 'unreadable') logger.error(`Error scanning single track ${track.filePath}: ${reading.error}`);
    if (reading.state !== 'read' && reading.state !== 'missing') return false;
    return this.store([{ ...track, reading }]);
  }

  /** Reads the tracks again that were read before the library kept technical data. */
  async runSecondaryMetadataBackfill(): Promise<void> {
    logger.info('[SECONDARY-SCAN] Starting secondary metadata backfill');
    let count = 0;
    const next = (afterId: number) => this.tracks.getTracksNeedingSecondaryMetadata(afterId, BACKFILL_BATCH_SIZE);
    for (let files = next(0); files.length > 0; files = next(files.at(-1)?.id ?? 0)) {
      const readings = await this.read(files);
      await this.store(readings.filter(({ reading }) => reading.state === 'read'));
      const unread = readings.filter(({ reading }) => reading.state !== 'read');
      this.tracks.markWithoutSampleRate(unread.map(({ id }) => id));
      count += files.length;
      logger.info(`[SECONDARY-SCAN] Processed ${count} tracks`);
    }
    logger.info(`[SECONDARY-SCAN] Backfill complete — ${count} tracks updated`);
  }

  private async run(batchSize: number): Promise<void> {
    const { total, scanned } = this.tracks.getTrackCounts();
    this.progress = { totalTracks: total, scannedTracks: scanned };
    addBreadcrumb('library-scan', 'metadata-scan-start', { total, alreadyScanned: scanned, batchSize });
    this.sendProgressUpdate(true);
    try {
      while (this.isWanted) {
        this.isWanted = false;
        this.shouldStop = false;
        await this.readUnscanned(batchSize);
      }
    } catch (error) {
      addBreadcrumb('library-scan', 'metadata-scan-error', { message: String(error) });
      logger.error('Error during metadata scanning:', error);
    }
    addBreadcrumb('library-scan', 'metadata-scan-end', { scanned: this.progress.scannedTracks, total });
    this.sendProgressUpdate(false);
    this.triggerDuplicateScan();
  }

  /** By ascending id, so that no track is taken twice. The next batch is being read while one is stored. */
  private async readUnscanned(batchSize: number): Promise<void> {
    let files = this.tracks.getUnscannedTracks(0, batchSize);
    let reading = this.read(files);
    while (files.length > 0) {
      const readings = await reading;
      files = this.shouldStop ? [] : this.tracks.getUnscannedTracks(files.at(-1)?.id ?? 0, batchSize);
      reading = this.read(files);
      await this.store(readings);
      this.progress.scannedTracks += readings.length;
      if (Date.now() - this.lastReport >= REPORT_INTERVAL) this.sendProgressUpdate(true);
    }
  }

  /** Several files at once. The answers keep the order of the files. */
  private read(files: UnreadTrack[]): Promise<ReadTrack[]> {
    return Promise.all(files.map(async (file) => ({ ...file, reading: await this.readers.read(file) })));
  }

  private async store(readings: ReadTrack[]): Promise<boolean> {
    const missing = readings.filter(({ reading }) => reading.state === 'missing');
    const isMarked = await this.tracks.updateTracksMissingBulk(
      missing.map(({ id }) => id),
      true,
    );
    const isStored = await this.tracks.bulkUpdateTrackTags(readings.flatMap(toUpdate));
    commitSeratoMarkers(
      this.db,
      readings.flatMap(({ id, reading }) =>
        reading.state === 'read' ? [{ trackId: id, markers: reading.seratoMarkers, beatGrid: reading.beatGrid }] : [],
      ),
    );
    return isMarked && isStored;
  }

  private triggerDuplicateScan(): void {
    const { total, scanned } = this.tracks.getTrackCounts();
    const { scanForDuplicates } = this.followers;
    if (!scanForDuplicates || this.suppressDuplicateScan) return;
    if (scanned < total) {
      const unread = `${total - scanned} tracks still need scanning`;
      logger.info(`Metadata scan batch complete, but ${unread}. Skipping duplicate scan.`);
      return;
    }
    logger.info('All metadata scanning complete, triggering duplicate scan...');
    scanForDuplicates('metadata-scan-complete').catch((error) => {
      logger.error('Error triggering duplicate scan after metadata scan:', error);
    });
  }

  private sendProgressUpdate(scanning: boolean): void {
    this.lastReport = Date.now();
    const { totalTracks, scannedTracks } = this.progress;
    const progress = totalTracks > 0 ? Math.min(100, Math.round((scannedTracks / totalTracks) * 100)) : 0;
    sendToMainWindow('metadata:scanProgress', { scanning, totalTracks, scannedTracks, progress });
  }
}

function toUpdate({ id, filePath, reading }: ReadTrack): TrackTagsUpdate[] {
  if (reading.state === 'missing') logger.warn(`File not found: ${filePath}`);
  if (reading.state === 'unreadable') {
    logger.error(`Error extracting metadata from ${filePath}: ${reading.error}`);
    return [{ id, tags: reading.tags, isGuess: true, fileModifiedAt: reading.fileModifiedAt }];
  }
  if (reading.state !== 'read') return [];
  const { tags, seratoMarkers, fileModifiedAt } = reading;
  // Serato's markers decide the colour, also when they name none.
  return [{ id, tags: seratoMarkers ? { ...tags, color: seratoMarkers.trackColor } : tags, fileModifiedAt }];
}
