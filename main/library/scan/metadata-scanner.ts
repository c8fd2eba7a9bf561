import { AppDataSource, type DataSource } from '../../database/data-source';
import { toStoredTime } from '../../database/stored-time';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import {
  commitSeratoMarkers,
  compareFileMarkers,
  findChangedSince,
  findEditedTracks,
  type TrackMarkers,
} from '../../dj/serato/markers/marker-store';
import { needsDownload } from '../../files/online-only';
import { jobs, throttled, unlessStopped } from '../../jobs';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import { giveWay, inGroups } from '../../long-work';
import { sendToMainWindow } from '../../shell/main-window';
import type { FileReading } from '../tags/file-reading';
import type { TagReaders } from '../tags/tag-readers';
import { fallbackTags } from '../tags/track-tags';
import type { TrackRepository, TrackTagsUpdate, UnreadTrack } from '../tracks/track-repository';
import type { Drives } from '../volumes/drives';

interface ReadTrack extends UnreadTrack {
  /** When its reading began. */
  readAt: Date;
  reading: FileReading;
}

const BATCH_SIZE = 50;
const LARGEST_BATCH = 500;
const BATCHES_AHEAD = 3;
/** How long a batch should take. */
const BATCH_TIME_MS = 250;
const BACKFILL_BATCH_SIZE = 100;
const MARKER_GROUP = 100;
const REPORT_INTERVAL_MS = 1000;

interface Collaborators {
  tracks: TrackRepository;
  tagReaders: Pick<TagReaders, 'read'>;
  volumes: { drives: Pick<Drives, 'isReplaced'> };
  later: LaterFeatures;
}

interface MetadataPass {
  stop: AbortController;
  ended: Promise<void>;
}

/** Keeps the library's tags in step with the files: the one reader for the whole application. */
export class MetadataScanner {
  readonly #library: Collaborators;
  readonly #db: DataSource;
  #pass: MetadataPass | undefined;
  /** Whether the pass has to begin once more. */
  #isWanted = false;
  #backfill: Promise<void> | undefined;
  #suppressDuplicateScan = false;

  constructor(library: Collaborators, db: DataSource = AppDataSource) {
    this.#library = library;
    this.#db = db;
  }

  /** While this is set, no duplicate scan follows a pass: the caller starts one himself later. */
  setSuppressDuplicateScan(flag: boolean): void {
    this.#suppressDuplicateScan = flag;
  }

  /**
   * Reads every track that was never read or has changed. A pass that is under way may be past the tracks that this
   * call is about, so it then begins once more. Resolves when there is nothing left. The signal ends the pass for
   * everybody.
   */
  startScanning({ batchSize = BATCH_SIZE, signal }: { batchSize?: number; signal?: AbortSignal } = {}): Promise<void> {
    signal?.throwIfAborted();
    this.#isWanted = true;
    if (!this.#pass || this.#pass.stop.signal.aborted) this.#pass = this.#begin(batchSize, this.#pass);
    const { stop, ended } = this.#pass;
    signal?.addEventListener('abort', () => stop.abort(signal.reason), { once: true });
    return ended;
  }

  /** Reads one track now. False when its file could not be understood or asked for: the next pass tries again. */
  scanSingleTrack(id: number): Promise<boolean> {
    return jobs.run((signal) => this.#scanTrack(id, signal));
  }

  async #scanTrack(id: number, signal: AbortSignal): Promise<boolean> {
    const track = this.#library.tracks.getTrackFile(id);
    if (!track) return false;
    await this.#library.tracks.markUnread([id]);
    const [read] = await unlessStopped(this.#read([track], { mayDownload: true }), signal);
    if (!read) return false;
    const { readAt, reading } = read;
    if (reading.state === 'unreadable') logger.error(`Error scanning single track ${track.filePath}: ${reading.error}`);
    if (reading.state !== 'read' && reading.state !== 'missing') return false;
    // The file decides on everything, also on what was changed in the library.
    const news = [{ ...track, readAt, reading }];
    await this.#store(news, news);
    return true;
  }

  /** Reads the tracks again that were read before the library kept technical data. */
  runSecondaryMetadataBackfill(): Promise<void> {
    this.#backfill ??= jobs
      .run((signal) => this.#completeTracks(signal))
      .finally(() => {
        this.#backfill = undefined;
      });
    return this.#backfill;
  }

  async #completeTracks(signal: AbortSignal): Promise<void> {
    logger.info('[SECONDARY-SCAN] Starting secondary metadata backfill');
    let count = 0;
    const find = (afterId: number, limit: number) =>
      this.#library.tracks.getTracksNeedingSecondaryMetadata(afterId, limit);
    for await (const readings of this.#readInBatches(find, BACKFILL_BATCH_SIZE, signal)) {
      await this.#store(readings.filter(({ reading }) => reading.state === 'read'));
      const unread = readings.filter(({ reading }) => isForGood(reading));
      this.#library.tracks.markWithoutSampleRate(unread.map(({ id }) => id));
      count += readings.length;
      logger.info(`[SECONDARY-SCAN] Processed ${count} tracks`);
    }
    logger.info(`[SECONDARY-SCAN] Backfill complete — ${count} tracks updated`);
  }

  /** A pass that was stopped may still be storing its last files. */
  #begin(batchSize: number, previous: MetadataPass | undefined): MetadataPass {
    const stop = new AbortController();
    const run = async (signal: AbortSignal) => {
      await previous?.ended.catch(() => undefined);
      await this.#run(batchSize, signal);
    };
    const pass = { stop, ended: jobs.run(run, stop.signal) };
    const forget = () => {
      if (this.#pass === pass) this.#pass = undefined;
    };
    pass.ended.then(forget, forget);
    return pass;
  }

  async #run(batchSize: number, signal: AbortSignal): Promise<void> {
    const { total, scanned } = this.#library.tracks.getTrackCounts();
    const progress = new PassProgress(total, scanned);
    addBreadcrumb('library-scan', 'metadata-scan-start', { total, alreadyScanned: scanned, batchSize });
    try {
      do {
        this.#isWanted = false;
        await this.#readUnscanned(batchSize, progress, signal);
      } while (this.#isWanted);
    } catch (error) {
      addBreadcrumb('library-scan', 'metadata-scan-error', { message: String(error) });
      throw error;
    } finally {
      addBreadcrumb('library-scan', 'metadata-scan-end', { scanned: progress.scannedTracks, total });
      progress.end();
    }
    this.#triggerDuplicateScan();
  }

  async #readUnscanned(batchSize: number, progress: PassProgress, signal: AbortSignal): Promise<void> {
    const failures: unknown[] = [];
    const find = (afterId: number, limit: number) => this.#library.tracks.getUnscannedTracks(afterId, limit);
    for await (const readings of this.#readInBatches(find, batchSize, signal)) {
      // Files that cannot be stored keep no others from being read. The next pass tries them again.
      await this.#store(readings).catch((error) => failures.push(error));
      progress.add(readings.length);
    }
    if (failures.length > 0) throw failures[0];
  }

  /** By ascending id, so that no track is taken twice. While one batch is stored, the next ones are being read. */
  async *#readInBatches(
    find: (afterId: number, limit: number) => UnreadTrack[],
    smallest: number,
    signal: AbortSignal,
  ): AsyncGenerator<ReadTrack[]> {
    let size = smallest;
    let lastId: number | undefined = 0;
    const next = () => {
      const files: UnreadTrack[] = lastId === undefined ? [] : find(lastId, size);
      lastId = files.at(-1)?.id;
      return this.#read(files);
    };
    const ahead = Array.from({ length: BATCHES_AHEAD }, next);
    for (let batch = ahead.shift(); batch; batch = ahead.shift()) {
      const start = Date.now();
      // A file can hang for minutes.
      const readings = await unlessStopped(batch, signal);
      if (readings.length === 0) return;
      ahead.push(next());
      yield readings;
      // Large batches are stored in less time, small ones let the progress on a slow drive be seen.
      const isFast = Date.now() - start < BATCH_TIME_MS;
      size = isFast ? Math.min(LARGEST_BATCH, size * 2) : Math.max(smallest, Math.floor(size / 2));
    }
  }

  /** Several files at once. The answers keep the order of the files. Those that are online only stay there. */
  async #read(files: UnreadTrack[], { mayDownload = false } = {}): Promise<ReadTrack[]> {
    const readAt = new Date();
    const read = async (file: UnreadTrack): Promise<FileReading> => {
      if (mayDownload || !(await needsDownload(file.filePath))) return this.#library.tagReaders.read(file);
      return { state: 'unreadable', tags: fallbackTags(file.filePath), error: 'It is online only' };
    };
    const readings = await Promise.all(files.map(read));
    const replaced = await this.#findReplaced(files);
    return files.map((file, index) => {
      const reading = replaced.has(file.folderPath) ? undefined : readings[index];
      return { ...file, readAt, reading: reading ?? { state: 'unreachable' } };
    });
  }

  /** The folders in whose place those of another drive were read: two sticks can have one name. */
  async #findReplaced(files: UnreadTrack[]): Promise<Set<string>> {
    const folders = new Set(files.map(({ folderPath }) => folderPath));
    for (const folder of folders) if (!(await this.#library.volumes.drives.isReplaced(folder))) folders.delete(folder);
    return folders;
  }

  async #store(readings: ReadTrack[], news = this.#withoutOldMarkers(readings)): Promise<void> {
    const missing = readings.filter(({ reading }) => reading.state === 'missing');
    await this.#library.tracks.updateTracksMissingBulk(
      missing.map(({ id }) => id),
      true,
    );
    // First, since a file counts as read as soon as its tags are stored.
    for (const group of inGroups(news.flatMap(toMarkers), MARKER_GROUP)) {
      commitSeratoMarkers(this.#db, group);
      await giveWay();
    }
    await this.#library.tracks.bulkUpdateTrackTags(news.flatMap(toUpdate));
  }

  /**
   * What was changed in the library while a file was being read counts more than what it had then. So does what was
   * changed before, unless somebody else has changed the markers in the file.
   */
  #withoutOldMarkers(readings: ReadTrack[]): ReadTrack[] {
    const edited = findEditedTracks(
      this.#db,
      readings.map(({ id }) => id),
    );
    const changed = findChangedSince(
      this.#db,
      readings.map(({ id, readAt }) => ({ trackId: id, readAt })),
    );
    return readings.map((track) =>
      (changed.has(track.id) || (edited.has(track.id) && this.#hasKnownMarkers(track))) &&
      track.reading.state === 'read'
        ? { ...track, reading: { ...track.reading, seratoMarkers: undefined, beatGrid: undefined } }
        : track,
    );
  }

  /** Tags that the application has written itself change a file as well. */
  #hasKnownMarkers({ id, fileModifiedAt, reading }: ReadTrack): boolean {
    if (reading.state !== 'read') return false;
    const isUnchanged = fileModifiedAt !== null && toStoredTime(reading.fileModifiedAt) === fileModifiedAt;
    return isUnchanged || compareFileMarkers(this.#db, id, reading.seratoMarkers) === 'same';
  }

  #triggerDuplicateScan(): void {
    const { total, scanned } = this.#library.tracks.getTrackCounts();
    const { followScan } = this.#library.later;
    if (!followScan || this.#suppressDuplicateScan) return;
    if (scanned < total) {
      const unread = `${total - scanned} tracks still need scanning`;
      logger.info(`Metadata scan batch complete, but ${unread}. Skipping duplicate scan.`);
      return;
    }
    logger.info('All metadata scanning complete, triggering duplicate scan...');
    followScan('tags');
  }
}

/** Tells the window how far a pass is, once a second at most. */
class PassProgress {
  readonly #totalTracks: number;
  readonly #report = throttled(
    (scanning: boolean) => sendToMainWindow('metadata:scanProgress', { scanning, ...this.#counts() }),
    REPORT_INTERVAL_MS,
  );
  scannedTracks: number;

  constructor(totalTracks: number, scannedTracks: number) {
    this.#totalTracks = totalTracks;
    this.scannedTracks = scannedTracks;
    this.#report(true);
  }

  add(count: number): void {
    this.scannedTracks += count;
    this.#report(true);
  }

  end(): void {
    this.#report(false);
    this.#report.flush();
  }

  #counts() {
    const totalTracks = this.#totalTracks;
    const { scannedTracks } = this;
    const progress = totalTracks > 0 ? Math.min(100, Math.round((scannedTracks / totalTracks) * 100)) : 0;
    return { totalTracks, scannedTracks, progress };
  }
}

/** Nothing can be read there. A drive that was pulled, or a file that is online only, is tried again at the next start. */
function isForGood(reading: FileReading): boolean {
  return reading.state === 'missing' || (reading.state === 'unreadable' && reading.fileModifiedAt !== undefined);
}

function toUpdate({ id, filePath, readAt, reading }: ReadTrack): TrackTagsUpdate[] {
  if (reading.state === 'missing') logger.warn(`File not found: ${filePath}`);
  if (reading.state === 'unreadable') {
    logger.error(`Error extracting metadata from ${filePath}: ${reading.error}`);
    return [{ id, tags: reading.tags, isGuess: true, readAt, fileModifiedAt: reading.fileModifiedAt }];
  }
  if (reading.state !== 'read') return [];
  const { tags, seratoMarkers, fileModifiedAt } = reading;
  // Serato's markers decide the colour, also when they name none.
  return [{ id, tags: seratoMarkers ? { ...tags, color: seratoMarkers.trackColor } : tags, readAt, fileModifiedAt }];
}

function toMarkers({ id, readAt, reading }: ReadTrack): TrackMarkers[] {
  if (reading.state !== 'read' || !(reading.seratoMarkers || reading.beatGrid)) return [];
  return [{ trackId: id, readAt, markers: reading.seratoMarkers, beatGrid: reading.beatGrid }];
}
