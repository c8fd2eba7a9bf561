/*
 * Carries metadata updates for audio files into the VirtualDJ databases that are found on this
 * system, and tells whether one of them knows a file. A write of one track and a write of many
 * take the same path: the updates are merged, each library is given those that can concern it, the
 * day's backup is ensured, and only then is the library edited. Failures are gathered by file path
 * instead of ending the run, so one bad library does not hold up the next. The single write hands
 * on the summary, the batch hands on the gathered failures.
 */
import { basename } from 'node:path';
import { DJ_PROGRAM_NAMES } from '../../../common/dj';
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';
import type { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { findLocations } from '../virtualdj/database-locations';
import { VirtualDJDatabaseReader } from '../virtualdj/database-reader';
import type { VirtualDJTrack } from '../virtualdj/track';
import { editLibrary } from './edit-thread';
import { type DjMetadataUpdate, fieldsOf, mergeByFile, type TrackUpdate, type UntakenEdits } from './metadata-update';

interface VirtualDJMetadataWriteResult extends Partial<Failure> {
  success: boolean;
  /** The last backup that was made for this. Each library gets one a day. */
  backupId?: string;
  fieldsWritten?: string[];
}

interface Written {
  result: VirtualDJMetadataWriteResult;
  untaken: UntakenEdits;
}

interface Collaborators {
  backups: Pick<DjBackupCoordinator, 'ensureDailyBackupForApp'>;
  detector: Pick<DjAppDetector, 'isVirtualDJRunning'>;
  places?: () => SystemPlaces;
}

/** Carries tags and ratings into VirtualDJ's libraries: the user's own and those of the drives. Never rejects. */
export class VirtualDJMetadataWriterService {
  readonly #backups: Collaborators['backups'];
  readonly #detector: Collaborators['detector'];
  readonly #places: () => SystemPlaces;

  constructor({ backups, detector, places = systemPlaces }: Collaborators) {
    this.#backups = backups;
    this.#detector = detector;
    this.#places = places;
  }

  async writeMetadata(filePath: string, metadata: DjMetadataUpdate): Promise<VirtualDJMetadataWriteResult> {
    const update = { filePath, metadata };
    const reason = `Metadata update for ${basename(filePath)}: ${fieldsOf([update]).join(', ')}`;
    const { result } = await this.#write([update], reason, new Refusal('not-in-virtualdj', { path: filePath }));
    return result;
  }

  /** Reads and writes each library once, however many tracks there are. Answers what could not be written now. */
  async writeMetadataBatch(updates: readonly TrackUpdate[]): Promise<UntakenEdits> {
    const reason = `Batch metadata update: ${updates.length} tracks`;
    const { untaken } = await this.#write(updates, reason, new Refusal('none-in-virtualdj'));
    return untaken;
  }

  /**
   * False as well when a library could not be read; the log tells the two apart.
   */
  async hasTrack(filePath: string): Promise<boolean> {
    return (await this.#findTrack(filePath, 'Failed to check VirtualDJ track:')) !== undefined;
  }

  async #write(updates: readonly TrackUpdate[], reason: string, notFound: Error): Promise<Written> {
    const merged = mergeByFile(updates);
    const untaken: UntakenEdits = new Map();
    let backupId: string | undefined;
    let editedTracks = 0;
    // Kept from before the first edit: if VirtualDJ is closed during the edits, asking only
    // afterwards would miss that it ran.
    const wasRunning = await this.#detector.isVirtualDJRunning();
    if (wasRunning) logger.warn('VirtualDJ is running. Changes may not be visible until VirtualDJ is restarted.');
    const locations = await findLocations(this.#places());
    if (locations.length === 0)
      return { result: { success: false, ...failureOf(new Refusal('no-virtualdj-database')) }, untaken };
    for (const { path, basePath, volumePath } of locations) {
      // The library of a drive knows that drive alone.
      const possible = volumePath ? merged.filter(({ filePath }) => isWithin(volumePath, filePath)) : merged;
      if (possible.length === 0) continue;
      try {
        const backup = await this.#backups.ensureDailyBackupForApp('virtualdj', basePath, reason);
        // Thrown into the catch below, so a library without its backup stays unedited, its tracks
        // count as untaken and the loop goes on.
        if (backup.error) throw new Refusal('no-backup-for', { path: basePath, reason: backup });
        // A later library that reports no id must not wipe out the one from an earlier library.
        backupId = backup.backupId ?? backupId;
        const { edited, damaged } = await editLibrary({ program: 'virtualdj', path, volumePath, updates: possible });
        editedTracks += edited;
        for (const filePath of damaged) untaken.set(filePath, new Refusal('entry-damaged', { program: 'VirtualDJ' }));
      } catch (error) {
        logger.error(`VirtualDJ metadata write failed for ${path}:`, error);
        // Which of these tracks the library holds is unknown here, so all that were meant for it
        // are entered.
        for (const { filePath } of possible) untaken.set(filePath, error as Error);
      }
    }
    // Taken before the running program adds its reason below. That reason reaches `untaken` but
    // not the summary: an edit made while VirtualDJ runs still gives `success: true`.
    const failures = [...untaken.values()];
    // When it is closed, it writes its library as it knew it, over what was edited meanwhile. It may have been opened just
    // before the end of a long edit.
    if (editedTracks > 0 && (wasRunning || (await this.#detector.isVirtualDJRunning()))) {
      const reason = new Refusal('program-runs', { program: DJ_PROGRAM_NAMES.virtualdj });
      // Only the number of edited tracks is known, not which, so every merged track is entered.
      // One that has a more exact error keeps it.
      for (const { filePath } of merged) if (!untaken.has(filePath)) untaken.set(filePath, reason);
    }
    // Keyed by message, so 40 tracks that failed with the same error give one reason, not 40.
    const reasons = new Map(failures.map((error) => [error.message, failureOf(error)]));
    if (reasons.size > 0) {
      const refusal = new Refusal('several', { reasons: [...reasons.values()] });
      return { result: { success: false, backupId, ...failureOf(refusal) }, untaken };
    }
    // Reached without failures, so zero edits means that no library took any of the tracks. The
    // caller chose the fitting refusal beforehand.
    if (editedTracks === 0) return { result: { success: false, ...failureOf(notFound) }, untaken };
    const fieldsWritten = fieldsOf(updates);
    logger.info(`VirtualDJ metadata updated for ${editedTracks} track(s): ${fieldsWritten.join(', ')}`);
    return { result: { success: true, backupId, fieldsWritten }, untaken };
  }

  /**
   * A failure ends the search, even with libraries left to read, and gives the same answer as an
   * unknown track.
   */
  async #findTrack(filePath: string, failure: string): Promise<VirtualDJTrack | undefined> {
    try {
      for (const { path, volumePath } of await findLocations(this.#places())) {
        const track = await new VirtualDJDatabaseReader(path, volumePath).readTrack(filePath);
        if (track) return track;
      }
    } catch (error) {
      logger.warn(failure, error);
    }
    return undefined;
  }
}
