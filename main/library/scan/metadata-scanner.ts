import { AppDataSource, type DataSource } from '../../database/data-source';
import { toStoredTime } from '../../database/stored-time';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { commitSeratoMarkers, findEditedTracks, type TrackMarkers } from '../../dj/serato/marker-store';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { giveWay, inGroups } from '../concurrency';
import type { FileReading } from '../tags/file-reading';
import type { TagReaders } from '../tags/tag-readers';
import type { TrackRepository, TrackTagsUpdate, UnreadTrack } from '../tracks/track-repository';

interface ReadTrack extends UnreadTrack {
  reading: FileReading;
}

const BATCH_SIZE = 50;
const LARGEST_BATCH = 500;
const BATCHES_AHEAD = 3;
/** Milliseconds that a batch should take. */
const BATCH_TIME = 250;
const BACKFILL_BATCH_SIZE = 100;
const MARKER_GROUP = 100;
const REPORT_INTERVAL = 1000;

/** Keeps the library's tags in step with the files: the one reader for the whole application. */
export class MetadataScanner {
  private pass: Promise<void> | undefined;
  private backfill: Promise<void> | undefined;
  private isWanted = false;
  private stop = new AbortController();
  private suppressDuplicateScan = false;
  private progress = { totalTracks: 0, scannedTracks: 0 };
  private lastReport = 0;

  constructor(
    private readonly tracks: TrackRepository,
    private readonly readers: Pick<TagReaders, 'read'>,
    private readonly later: LaterFeatures = {},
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

  /** Resolves when nothing that was begun before is stored any more. */
  async stopScanning(): Promise<void> {
    this.isWanted = false;
    this.stop.abort();
    this.stop = new AbortController();
    await Promise.all([this.pass, this.backfill]);
  }

  /** Reads one track now. False when its file could not be understood or asked for: the next pass tries again. */
  async scanSingleTrack(id: number): Promise<boolean> {
    const track = this.tracks.getTrackFile(id);
    if (!track) return false;
    await this.tracks.markUnread([id]);
    const reading = await this.readers.read(track);
    if (reading.state === 'unreadable') logger.error(`Error scanning single track ${track.filePath}: ${reading.error}`);
    if (reading.state !== 'read' && reading.state !== 'missing') return false;
    // The file decides on everything, also on what was changed in the library.
    return this.store([{ ...track, fileModifiedAt: null, reading }]);
  }

  /** Reads the tracks again that were read before the library kept technical data. */
  runSecondaryMetadataBackfill(): Promise<void> {
    this.backfill ??= this.completeTracks().finally(() => {
      this.backfill = undefined;
    });
    return this.backfill;
  }

  private async completeTracks(): Promise<void> {
    logger.info('[SECONDARY-SCAN] Starting secondary metadata backfill');
    let count = 0;
    const find = (afterId: number, limit: number) => this.tracks.getTracksNeedingSecondaryMetadata(afterId, limit);
    for await (const readings of this.readInBatches(find, BACKFILL_BATCH_SIZE)) {
      await this.store(readings.filter(({ reading }) => reading.state === 'read'));
      const unread = readings.filter(({ reading }) => reading.state !== 'read');
      this.tracks.markWithoutSampleRate(unread.map(({ id }) => id));
      count += readings.length;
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

  private async readUnscanned(batchSize: number): Promise<void> {
    const find = (afterId: number, limit: number) => this.tracks.getUnscannedTracks(afterId, limit);
    for await (const readings of this.readInBatches(find, batchSize)) {
      await this.store(readings);
      this.progress.scannedTracks += readings.length;
      if (Date.now() - this.lastReport >= REPORT_INTERVAL) this.sendProgressUpdate(true);
    }
  }

  /** By ascending id, so that no track is taken twice. While one batch is stored, the next ones are being read. */
  private async *readInBatches(
    find: (afterId: number, limit: number) => UnreadTrack[],
    smallest: number,
  ): AsyncGenerator<ReadTrack[]> {
    const stop = this.stop.signal;
    let size = smallest;
    let lastId: number | undefined = 0;
    const next = () => {
      const files: UnreadTrack[] = lastId === undefined ? [] : find(lastId, size);
      lastId = files.at(-1)?.id;
      return this.read(files);
    };
    const ahead = Array.from({ length: BATCHES_AHEAD }, next);
    for (let batch = ahead.shift(); batch && !stop.aborted; batch = ahead.shift()) {
      const start = Date.now();
      const readings = await orNothing(batch, stop);
      if (readings.length === 0) return;
      ahead.push(next());
      yield readings;
      // Large batches are stored in less time, small ones let the progress on a slow drive be seen.
      const isFast = Date.now() - start < BATCH_TIME;
      size = isFast ? Math.min(LARGEST_BATCH, size * 2) : Math.max(smallest, Math.floor(size / 2));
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
    const news = this.withoutOldMarkers(readings);
    const isStored = await this.tracks.bulkUpdateTrackTags(news.flatMap(toUpdate));
    for (const group of inGroups(news.flatMap(toMarkers), MARKER_GROUP)) {
      commitSeratoMarkers(this.db, group);
      await giveWay();
    }
    return isMarked && isStored;
  }

  /** Of a file that has not changed, what was changed in the library since then counts more. */
  private withoutOldMarkers(readings: ReadTrack[]): ReadTrack[] {
    const unchanged = readings.filter(
      ({ fileModifiedAt, reading }) =>
        fileModifiedAt && reading.state === 'read' && toStoredTime(reading.fileModifiedAt) === fileModifiedAt,
    );
    const edited = findEditedTracks(
      this.db,
      unchanged.map(({ id }) => id),
    );
    return readings.map((track) =>
      edited.has(track.id) && track.reading.state === 'read'
        ? { ...track, reading: { ...track.reading, seratoMarkers: undefined, beatGrid: undefined } }
        : track,
    );
  }

  private triggerDuplicateScan(): void {
    const { total, scanned } = this.tracks.getTrackCounts();
    const { scanForDuplicates } = this.later;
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

/** What was read, or nothing as soon as it is not wanted any more: a file can hang for minutes. */
function orNothing(reading: Promise<ReadTrack[]>, stop: AbortSignal): Promise<ReadTrack[]> {
  return new Promise((resolve, reject) => {
    const end = () => resolve([]);
    stop.addEventListener('abort', end);
    reading.then(resolve, reject).finally(() => stop.removeEventListener('abort', end));
  });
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

function toMarkers({ id, reading }: ReadTrack): TrackMarkers[] {
  if (reading.state !== 'read' || !(reading.seratoMarkers || reading.beatGrid)) return [];
  return [{ trackId: id, markers: reading.seratoMarkers, beatGrid: reading.beatGrid }];
}
