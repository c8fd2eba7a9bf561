import { basename } from 'node:path';
import { inGroups } from '../../concurrency';
import { logger } from '../../logger';
import type { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { writtenFields } from '../serato/database-entries';
import { SeratoSqliteWriter } from '../serato/sqlite-writer';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { findSeratoVolumesFor, groupTracksByVolume } from '../tracks-by-volume';
import { editLibrary } from './edit-library';
import { type DjMetadataUpdate, fieldsOf, mergeByFile, type TrackUpdate } from './metadata-update';

export interface SeratoMetadataWriteResult {
  success: boolean;
  seratoVersion: 'v3' | 'v4' | null;
  /** The rating stands in the file itself, where Serato reads it as well. */
  popmWritten: true;
  /** Something reached the library of newer versions. */
  sqliteWritten: boolean;
  /** Of the backup that was made of that library now. The first edit of a day makes one. */
  backupId?: string;
  /** The track in that library, when there was one to write. */
  assetId?: number;
  error?: string;
}

interface Collaborators {
  backups: Pick<DjBackupCoordinator, 'ensureDailySeratoSqliteBackup'>;
  detector: Pick<
    DjAppDetector,
    'detectSeratoVersion' | 'detectSeratoVolumesDetailed' | 'getSeratoV4SqlitePath' | 'isSeratoRunning'
  >;
  places?: () => SystemPlaces;
}

interface WriteOptions {
  /** Serato may not notice what is written to its newer library while it runs, or write over it. */
  allowWriteWhileRunning?: boolean;
}

/** So many tracks are looked up at once in the newer library, whose calls nobody else can interrupt. */
const TRACKS_AT_ONCE = 200;

/**
 * Carries tags and ratings into Serato's libraries: the track lists of all drives, and the database that versions from 4
 * on keep beside them. Never rejects. Tracks that Serato does not know are passed over.
 */
export class SeratoMetadataWriterService {
  readonly #backups: Collaborators['backups'];
  readonly #detector: Collaborators['detector'];
  readonly #places: () => SystemPlaces;

  constructor({ backups, detector, places = systemPlaces }: Collaborators) {
    this.#backups = backups;
    this.#detector = detector;
    this.#places = places;
  }

  writeMetadata(
    filePath: string,
    metadata: DjMetadataUpdate,
    { allowWriteWhileRunning = false }: WriteOptions = {},
  ): Promise<SeratoMetadataWriteResult> {
    const update = { filePath, metadata };
    const reason = `Metadata update for ${basename(filePath)}: ${fieldsOf([update]).join(', ')}`;
    return this.#write([update], reason, allowWriteWhileRunning);
  }

  /** Reads and writes each library once, however many tracks there are. */
  writeMetadataBatch(
    updates: readonly TrackUpdate[],
    { allowWriteWhileRunning = true }: WriteOptions = {},
  ): Promise<SeratoMetadataWriteResult> {
    return this.#write(updates, `Batch metadata update: ${updates.length} tracks`, allowWriteWhileRunning);
  }

  async readRating(filePath: string): Promise<number | null> {
    const { rating = null, error } = (await this.#sqliteWriter()?.readRating(filePath)) ?? {};
    if (error) logger.warn('Failed to read Serato rating:', error);
    return rating;
  }

  async hasTrackInSqlite(filePath: string): Promise<boolean> {
    return (await this.#sqliteWriter()?.hasTrack(filePath)) ?? false;
  }

  async getSeratoVersion(): Promise<'v3' | 'v4' | null> {
    return (await this.#detector.detectSeratoVersion()) ?? null;
  }

  async #write(
    updates: readonly TrackUpdate[],
    reason: string,
    allowWriteWhileRunning: boolean,
  ): Promise<SeratoMetadataWriteResult> {
    const seratoVersion = updates.length > 0 ? await this.getSeratoVersion() : null;
    const result: SeratoMetadataWriteResult = { success: true, seratoVersion, popmWritten: true, sqliteWritten: false };
    if (!seratoVersion) return result;
    const merged = mergeByFile(updates);
    const errors = await this.#writeTrackLists(merged);
    const isRunning = seratoVersion === 'v4' && (await this.#detector.isSeratoRunning());
    if (isRunning && !allowWriteWhileRunning) logger.warn('Serato DJ is running, skipping SQLite update');
    else if (seratoVersion === 'v4') errors.push(...(await this.#writeSqlite(merged, reason, result)));
    if (errors.length === 0) return result;
    logger.warn('Serato metadata write failed:', [...new Set(errors)].join('; '));
    return { ...result, success: false, error: errors[0] };
  }

  /** The "database V2" of each drive. It has no ratings. Answers what went wrong. */
  async #writeTrackLists(updates: readonly TrackUpdate[]): Promise<string[]> {
    const listed = updates.filter(({ metadata }) => writtenFields(metadata).length > 0);
    if (listed.length === 0) return [];
    const errors: string[] = [];
    const { path, ...places } = this.#places();
    const paths = listed.map(({ filePath }) => filePath);
    const volumes = await findSeratoVolumesFor(paths, this.#detector, { path, ...places });
    const { groups } = groupTracksByVolume(listed, volumes);
    for (const [volumePath, group] of groups) {
      try {
        const edited = await editLibrary({ program: 'serato', volumePath, places, updates: group });
        logger.debug(`Serato track list updated on ${volumePath}: ${edited} of ${group.length} tracks`);
      } catch (error) {
        errors.push((error as Error).message);
      }
    }
    return errors;
  }

  /** Notes in the result what was done, and answers what went wrong. */
  async #writeSqlite(
    updates: readonly TrackUpdate[],
    reason: string,
    result: SeratoMetadataWriteResult,
  ): Promise<string[]> {
    const path = this.#detector.getSeratoV4SqlitePath() ?? '';
    const errors: string[] = [];
    // SQLite keeps the library whole by itself, so a failed backup does not stand in the way.
    result.backupId = (await this.#backups.ensureDailySeratoSqliteBackup(path, reason)).backupId;
    for (const group of inGroups(updates, TRACKS_AT_ONCE)) {
      const changes = group.map(({ filePath, metadata: { stars, ...fields } }) => ({ filePath, stars, fields }));
      for (const { success, assetId, error } of (await this.#sqliteWriter()?.updateTracks(changes)) ?? []) {
        if (success) Object.assign(result, { sqliteWritten: true, assetId });
        else if (error && !error.includes('not found')) errors.push(error);
      }
    }
    return errors;
  }

  #sqliteWriter(): SeratoSqliteWriter | undefined {
    const path = this.#detector.getSeratoV4SqlitePath();
    return path === undefined ? undefined : new SeratoSqliteWriter(path, this.#places());
  }
}
