import { realpath, stat } from 'node:fs/promises';
import { desc, eq } from 'drizzle-orm';
import type {
  DuplicateAction,
  DuplicateActionType,
  DuplicateGroup,
  DuplicateGroupStatus,
  ResolveRequest,
  UndoResult,
} from '../../common/duplicates';
import { Refusal } from '../../common/refusal';
import type { DataSource } from '../database/data-source';
import { duplicateActions, duplicateGroups } from '../database/tables/duplicates';
import type { DjAppCrateService } from '../dj/crates/crate-service';
import type { DjHandOver } from '../dj/hand-over/dj-hand-over';
import { askDrive } from '../files/drive-calls';
import { inTurn } from '../files/turns';
import { jobs } from '../jobs';
import { COPIES, type FileDeleter } from '../library/deletion/file-deleter';
import type { Drives } from '../library/volumes/drives';
import { logger } from '../logger';
import type { PlaylistTrackAssociationRepository } from '../playlists/association-repository';
import type { HiddenPairs } from './hidden-pairs';

interface Collaborators {
  hiddenPairs: HiddenPairs;
  fileDeleter: Pick<FileDeleter, 'check' | 'softDelete' | 'restoreFile'>;
  drives: Pick<Drives, 'find'>;
  crates: Pick<DjAppCrateService, 'replaceTrackInAllCrates'>;
  handOver: Pick<DjHandOver, 'addCrates'>;
  associations: Pick<PlaylistTrackAssociationRepository, 'replaceFile'>;
}

/** One of the two tracks of a pair. */
interface Side {
  name: 'Track1' | 'Track2';
  path: string;
  id: number | null;
}

/** What is noted of a decision, besides the pair and the user's words. */
type Outcome = Partial<
  Pick<DuplicateAction, 'keptTrackPath' | 'keptTrackId' | 'deletedTrackPath' | 'deletedTrackId' | 'deletedFileId'>
>;

const STATUS_AFTER: Record<DuplicateActionType, DuplicateGroupStatus> = {
  keep_first: 'resolved',
  keep_second: 'resolved',
  keep_both: 'resolved',
  hide: 'hidden',
  unhide: 'pending',
};

/** Carries out what the user decides about a pair. */
export class DuplicateResolver {
  readonly #db: DataSource;
  readonly #with: Collaborators;

  constructor(db: DataSource, collaborators: Collaborators) {
    this.#db = db;
    this.#with = collaborators;
  }

  /**
   * Rejects when it cannot be done, and leaves the pair as it was. One decision waits for the other, since each could
   * count on the very file that the other one deletes.
   */
  resolve(request: ResolveRequest): Promise<void> {
    // "Reset Library" waits for it: a new library soon gives the numbers of these tracks to others.
    return jobs.run((signal) =>
      inTurn(COPIES, async () => {
        signal.throwIfAborted();
        await this.#resolve(request);
      }),
    );
  }

  /** Brings back the file that a decision has deleted. */
  async undo(actionId: number): Promise<UndoResult> {
    logger.info(`Attempting to undo action ${actionId}`);
    const action = this.#db.orm.select().from(duplicateActions).where(eq(duplicateActions.id, actionId)).get();
    if (!action) return refusal(`Action ${actionId} not found`);
    if (action.isUndone) return refusal('Action already undone');
    if (action.action !== 'keep_first' && action.action !== 'keep_second')
      return refusal(`Cannot undo action type: ${action.action}`);
    if (action.deletedFileId === null) return refusal('No deleted file record found for this action');

    const restored = await this.#with.fileDeleter.restoreFile(action.deletedFileId);
    if (!restored.success) {
      if ('error' in restored) return refusal(restored.error);
      const { conflictPath } = restored;
      return refusal(
        `Cannot restore: a file already exists at ${conflictPath}. Please move or rename the existing file first.`,
      );
    }
    this.#db.transaction(() => {
      const undone = { isUndone: true, undoneAt: new Date() };
      this.#db.orm.update(duplicateActions).set(undone).where(eq(duplicateActions.id, actionId)).run();
      this.#setStatus(action.groupId, 'pending');
    });
    const message = 'File successfully restored from deleted folder';
    return { success: true, restoredPath: action.deletedTrackPath ?? '', message };
  }

  /** Fails when no other file is left of those that a track was found to be like, if it was like any. */
  async checkForCopy(trackId: number): Promise<void> {
    const [track] = this.#db.query<{ filePath: string }>('SELECT filePath FROM tracks WHERE id = ?', [trackId]);
    const path = track?.filePath ?? '';
    const others = this.#db.query<{ filePath: string; isDeleted: number }>(
      `SELECT DISTINCT filePath, isDeleted FROM duplicate_groups JOIN tracks ON tracks.id IN (track1Id, track2Id)
      WHERE clusterId IN (SELECT clusterId FROM duplicate_groups WHERE track1Id = ? OR track2Id = ?) AND tracks.id <> ?`,
      [trackId, trackId, trackId],
    );
    if (others.length === 0) return;
    for (const { filePath, isDeleted } of others) {
      const isLeft = isDeleted === 0 && (await this.#with.drives.find(filePath)) !== 'gone';
      if (isLeft && !(await isOneFile(filePath, path))) return;
    }
    throw new Refusal('last-copy', { path });
  }

  findPair(id: number): DuplicateGroup | undefined {
    return this.#db.orm.select().from(duplicateGroups).where(eq(duplicateGroups.id, id)).get();
  }

  /** What was decided about a pair, the newest first. */
  getActionHistory(groupId: number): DuplicateAction[] {
    return this.#db.orm
      .select()
      .from(duplicateActions)
      .where(eq(duplicateActions.groupId, groupId))
      .orderBy(desc(duplicateActions.createdAt), desc(duplicateActions.id))
      .all();
  }

  async #resolve({ groupId, action, userNote }: ResolveRequest): Promise<void> {
    logger.info(`Resolving duplicate group ${groupId} with action: ${action}`);
    const pair = this.findPair(groupId);
    if (!pair) throw new Refusal('no-group', { id: groupId });
    const status = STATUS_AFTER[action];
    if (!status) throw new Refusal('decision-unknown', { action });
    const outcome = await this.#carryOut(action, pair);
    this.#db.transaction(() => {
      this.#db.orm
        .insert(duplicateActions)
        .values({ groupId, action, userNote, ...outcome })
        .run();
      if (action === 'hide' || action === 'keep_both') this.#with.hiddenPairs.add(pair, userNote);
      if (action === 'unhide') this.#with.hiddenPairs.showAgain(pair);
      this.#setStatus(groupId, status);
    });
    logger.info(`Successfully resolved duplicate group ${groupId}`);
  }

  async #carryOut(action: DuplicateActionType, pair: DuplicateGroup): Promise<Outcome> {
    const first: Side = { name: 'Track1', path: pair.track1Path, id: pair.track1Id };
    const second: Side = { name: 'Track2', path: pair.track2Path, id: pair.track2Id };
    if (action === 'keep_first') return this.#keepOne(first, second);
    if (action === 'keep_second') return this.#keepOne(second, first);
    return action === 'keep_both' ? { keptTrackPath: `${first.path};${second.path}` } : {};
  }

  async #keepOne(kept: Side, deleted: Side): Promise<Outcome> {
    await this.#validateKept(kept);
    if (await isOneFile(kept.path, deleted.path)) throw new Refusal('one-file', { path: kept.path });
    if (deleted.id === null) throw new Error(`${deleted.name} ID is required for soft delete`);
    if (kept.id === null) throw new Error(`${kept.name} ID is required for crate replacement`);
    logger.info(`Keeping ${kept.path}, soft deleting ${deleted.path}`);
    const { fileDeleter } = this.#with;
    const refusal = await fileDeleter.check(deleted.id, 'duplicates');
    if (!refusal.success) throw new Refusal('not-deleted', { reason: refusal });
    // First, since a DJ program that is open may write them over, and the application can end in between.
    this.#with.handOver.addCrates(deleted.id, kept.id);
    await this.#replaceInCrates(deleted.id, kept.id);
    const deletion = await this.#with.fileDeleter.softDelete(deleted.id, 'duplicates');
    if (!deletion.success) throw new Refusal('not-deleted', { reason: deletion });
    // They wait for no song that is still there, and can have been dropped meanwhile.
    this.#with.handOver.addCrates(deleted.id, kept.id);
    await this.#replaceInPlaylists(deleted.id, kept.id);
    return {
      keptTrackPath: kept.path,
      keptTrackId: kept.id,
      deletedTrackPath: deleted.path,
      deletedTrackId: deleted.id,
      deletedFileId: this.#findDeletion(deleted.id),
    };
  }

  /** The last copy of a song must not go. A drive that is away is taken to hold what it held. */
  async #validateKept({ path, id }: Side): Promise<void> {
    const isDeleted = this.#db.query('SELECT 1 FROM tracks WHERE id = ? AND isDeleted = 1', [id]).length > 0;
    const place = isDeleted ? 'gone' : await this.#with.drives.find(path);
    if (place === 'gone') throw new Refusal('kept-gone', { path });
    if (place === 'away') logger.warn(`Kept file not accessible (volume offline): ${path}`);
  }

  /** The user has decided about the files. A crate that cannot be written now is written later. */
  async #replaceInCrates(deletedId: number, keptId: number): Promise<void> {
    try {
      const { cratesModified, errors } = await this.#with.crates.replaceTrackInAllCrates(deletedId, keptId);
      if (cratesModified > 0) logger.info(`Replaced track in ${cratesModified} DJ app crates`);
      if (errors.length > 0) logger.warn(`Some crate updates failed: ${errors.map(({ error }) => error).join(', ')}`);
    } catch (error) {
      logger.error('Failed to update DJ app crates:', error);
    }
  }

  /** The file is gone by now: whatever becomes of this, the decision is carried out. */
  async #replaceInPlaylists(deletedId: number, keptId: number): Promise<void> {
    try {
      await this.#with.associations.replaceFile(deletedId, keptId);
    } catch (error) {
      logger.error('Failed to choose the kept file for the songs of playlists:', error);
    }
  }

  #findDeletion(trackId: number): number | null {
    const newest = 'SELECT id FROM deleted_files WHERE trackId = ? ORDER BY id DESC LIMIT 1';
    return this.#db.query<{ id: number }>(newest, [trackId])[0]?.id ?? null;
  }

  #setStatus(id: number, status: DuplicateGroupStatus): void {
    this.#db.orm.update(duplicateGroups).set({ status }).where(eq(duplicateGroups.id, id)).run();
  }
}

/** A folder can be in the library twice, by way of a link. What looks like two copies is then the only one. */
async function isOneFile(...paths: [string, string]): Promise<boolean> {
  try {
    // Windows has no real path for what lies on some drives, such as those made of memory.
    const findPlace = (path: string) => askDrive(path, () => realpath(path)).catch(() => path);
    const [place, otherPlace] = await Promise.all(paths.map(findPlace));
    if (place === otherPlace) return true;
    // Its numbers are long: two files can differ in the last digits only.
    const [one, other] = await Promise.all(paths.map((path) => askDrive(path, () => stat(path, { bigint: true }))));
    // One song can also have two names of its own, of which one may go.
    return one?.ino === other?.ino && one?.dev === other?.dev && one?.nlink === 1n;
  } catch {
    // No other name leads to a file that is not there now.
    return false;
  }
}

const refusal = (message: string) => ({ success: false, message }) as const;
