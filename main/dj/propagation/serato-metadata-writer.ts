import { basename } from 'node:path';
import { DJ_PROGRAM_NAMES } from '../../../common/dj';
import { errorOf, type Failure, failureOf, isRefusal } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { logger } from '../../logger';
import { inGroups } from '../../long-work';
import type { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { writtenFields } from '../serato/database-entries';
import { SeratoSqliteWriter } from '../serato/sqlite-writer';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { findSeratoVolumesFor, groupTracksByVolume } from '../tracks-by-volume';
import { editLibrary } from './edit-thread';
import { type DjMetadataUpdate, fieldsOf, mergeByFile, type TrackUpdate, type UntakenEdits } from './metadata-update';

interface SeratoMetadataWriteResult extends Partial<Failure> {
  success: boolean;
  seratoVersion: 'v3' | 'v4' | null;
  /** The rating stands in the file itself, where Serato reads it as well. */
  popmWritten: true;
  /** Something reached the library of newer versions. */
  sqliteWritten: boolean;
  /** The backup that was made of the newer library now. The first edit of a day makes one. */
  backupId?: string;
  /** The track in that library, when there was one to write. */
  assetId?: number;
}

interface Written {
  result: SeratoMetadataWriteResult;
  untaken: UntakenEdits;
}

interface Collaborators {
  backups: Pick<DjBackupCoordinator, 'ensureDailySeratoSqliteBackup'>;
  detector: Pick<
    DjAppDetector,
    'detectSeratoVersion' | 'detectSeratoVolumesDetailed' | 'getSeratoV4SqlitePath' | 'isSeratoRunning'
  >;
  places?: () => SystemPlaces;
}

/** The newer library looks up this many tracks in one call, which nobody else can interrupt. */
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

  async writeMetadata(filePath: string, metadata: DjMetadataUpdate): Promise<SeratoMetadataWriteResult> {
    const update = { filePath, metadata };
    const reason = `Metadata update for ${basename(filePath)}: ${fieldsOf([update]).join(', ')}`;
    return (await this.#write([update], reason)).result;
  }

  /** Reads and writes each library once, however many tracks there are. Answers what could not be written now. */
  async writeMetadataBatch(updates: readonly TrackUpdate[]): Promise<UntakenEdits> {
    return (await this.#write(updates, `Batch metadata update: ${updates.length} tracks`)).untaken;
  }

  async readRating(filePath: string): Promise<number | null> {
    const { rating = null, error } = (await this.#sqliteWriter()?.readRating(filePath)) ?? {};
    if (error) logger.warn('Failed to read Serato rating:', error);
    return rating;
  }

  async getSeratoVersion(): Promise<'v3' | 'v4' | null> {
    return (await this.#detector.detectSeratoVersion()) ?? null;
  }

  async #write(updates: readonly TrackUpdate[], reason: string): Promise<Written> {
    const seratoVersion = updates.length > 0 ? await this.getSeratoVersion() : null;
    const result: SeratoMetadataWriteResult = { success: true, seratoVersion, popmWritten: true, sqliteWritten: false };
    if (!seratoVersion) return { result, untaken: new Map() };
    const merged = mergeByFile(updates);
    const isNew = seratoVersion === 'v4';
    const { untaken, edited } = await this.#writeTrackLists(merged);
    // Serato may not notice what is written to its libraries while it runs, or write over it.
    const isRunning = (isNew || edited > 0) && (await this.#detector.isSeratoRunning());
    if (isNew && isRunning) logger.warn('Serato DJ is running, skipping SQLite update');
    else if (isNew) for (const edit of await this.#writeSqlite(merged, reason, result)) untaken.set(...edit);
    const errors = new Map(Array.from(untaken.values(), (error) => [error.message, error]));
    if (isRunning) {
      const reason = new Refusal('program-runs', { program: DJ_PROGRAM_NAMES.serato });
      for (const { filePath } of merged) if (!untaken.has(filePath)) untaken.set(filePath, reason);
    }
    const [first] = errors.values();
    if (!first) return { result, untaken };
    logger.warn('Serato metadata write failed:', [...errors.keys()].join('; '));
    return { result: { ...result, success: false, ...failureOf(first) }, untaken };
  }

  /** The "database V2" of each drive. It has no ratings. Answers what went wrong, and how many tracks were edited. */
  async #writeTrackLists(updates: readonly TrackUpdate[]): Promise<{ untaken: UntakenEdits; edited: number }> {
    const untaken: UntakenEdits = new Map();
    let editedTracks = 0;
    const listed = updates.filter(({ metadata }) => writtenFields(metadata).length > 0);
    if (listed.length === 0) return { untaken, edited: 0 };
    const { path, ...places } = this.#places();
    const paths = listed.map(({ filePath }) => filePath);
    const volumes = await findSeratoVolumesFor(paths, this.#detector, { path, ...places });
    const { groups } = groupTracksByVolume(listed, volumes);
    for (const [volumePath, group] of groups) {
      try {
        const { edited } = await editLibrary({ program: 'serato', volumePath, places, updates: group });
        editedTracks += edited;
        logger.debug(`Serato track list updated on ${volumePath}: ${edited} of ${group.length} tracks`);
      } catch (error) {
        for (const { filePath } of group) untaken.set(filePath, error as Error);
      }
    }
    return { untaken, edited: editedTracks };
  }

  /** Notes in the result what was done, and answers what went wrong. */
  async #writeSqlite(
    updates: readonly TrackUpdate[],
    reason: string,
    result: SeratoMetadataWriteResult,
  ): Promise<UntakenEdits> {
    const path = this.#detector.getSeratoV4SqlitePath() ?? '';
    const untaken: UntakenEdits = new Map();
    // SQLite keeps the library whole by itself, so a failed backup does not stand in the way.
    result.backupId = (await this.#backups.ensureDailySeratoSqliteBackup(path, reason)).backupId;
    for (const group of inGroups(updates, TRACKS_AT_ONCE)) {
      const changes = group.map(({ filePath, metadata: { stars, ...fields } }) => ({ filePath, stars, fields }));
      const answers = (await this.#sqliteWriter()?.updateTracks(changes)) ?? [];
      for (const [index, answer] of answers.entries()) {
        if (answer.success) Object.assign(result, { sqliteWritten: true, assetId: answer.assetId });
        else if (!isRefusal(answer, 'not-in-serato')) untaken.set(group[index]?.filePath ?? '', errorOf(answer));
      }
    }
    return untaken;
  }

  #sqliteWriter(): SeratoSqliteWriter | undefined {
    const path = this.#detector.getSeratoV4SqlitePath();
    return path === undefined ? undefined : new SeratoSqliteWriter(path, this.#places());
  }
}
