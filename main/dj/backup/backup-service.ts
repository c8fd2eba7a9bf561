import { readFile, rename, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { DjRestoreResult } from '../../../common/dj-crates';
import { type FailedAnswer, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { listFolder } from '../../files/list-folder';
import { exists } from '../../files/not-found';
import { whenReleased } from '../../files/when-released';
import { logger } from '../../logger';
import { systemPlaces } from '../system-places';
import { BackupCopy, type BackupFile } from './backup-copy';
import type { BackupTexts } from './backup-texts';
import { isDraft, removeAbandonedDrafts, withDraft } from './drafts';
import { findUnfinished, putBack, type Restoration } from './put-back';

export type DjBackupResult =
  { success: true; backupId: string; backupPath: string; filesCopied: number; totalSize: number } | FailedAnswer;

interface BackupOrigin {
  /** The drive whose Serato folder was copied. */
  volumePath?: string;
  /** The folder, or the database file, of another program. */
  sourcePath?: string;
  /** What was about to be changed. */
  reason: string;
}

/** The list that stands in each backup. */
interface DjBackupManifest extends BackupOrigin {
  id: string;
  createdAt: string;
  files: BackupFile[];
}

export interface DjBackupInfo extends BackupOrigin {
  id: string;
  createdAt: Date;
  fileCount: number;
  totalSize: number;
}

interface NewBackup {
  /** Its id, unless that is taken. */
  name: string;
  origin: BackupOrigin;
  /** The folder whose files are copied. */
  folder: string;
  copy(files: BackupCopy): Promise<void>;
  /** What its list says of the files. */
  contents?(files: BackupFile[]): object;
}

const MANIFEST = 'manifest.json';

/** Backups that are being restored. They stay, however many newer ones there are. */
const inUse = new Set<string>();

export function backupRoot(program: string): string {
  const { home, path } = systemPlaces();
  return path.join(home, 'Music', 'Harbenlow', 'Backups', program);
}

/** The time in UTC to the millisecond and some letters, as in "vdj-2026-12-21T17-53-13-123-k3j9xq". */
export function uniqueName(program: string): string {
  const time = new Date().toISOString().slice(0, -1).replace(/[:.]/g, '-');
  return `${program}-${time}-${Math.random().toString(36).slice(2, 8)}`;
}

/** One folder of backups. Each is a folder in it, named by its id, which appears there whole and goes at once. */
export class BackupService {
  readonly #texts: BackupTexts;
  readonly #root: string;
  readonly #maxBackups: number;

  constructor(texts: BackupTexts, root: string, maxBackups = 10) {
    this.#texts = texts;
    this.#root = root;
    this.#maxBackups = maxBackups;
  }

  /** Newest first. */
  async listBackups(): Promise<DjBackupInfo[]> {
    const manifests = await this.#readAll();
    return manifests.map(({ files, createdAt, ...origin }) => ({
      ...origin,
      createdAt: new Date(createdAt),
      fileCount: files.length,
      totalSize: files.reduce((total, { size }) => total + size, 0),
    }));
  }

  async deleteBackup(id: string): Promise<boolean> {
    try {
      await withDraft(this.#root, (draft) => whenReleased(() => rename(this.#folderOf(id), join(draft, id))));
      logger.debug(this.#texts.deleted(id));
      return true;
    } catch (error) {
      logger.warn(this.#texts.notDeleted(id), error);
      return false;
    }
  }

  /** Deletes all but the newest, and answers how many. */
  async pruneBackups(keep = this.#maxBackups): Promise<number> {
    const old = (await this.#readAll()).slice(keep).filter(({ id }) => !inUse.has(this.#folderOf(id)));
    let pruned = 0;
    for (const { id } of old) if (await this.deleteBackup(id)) pruned += 1;
    if (pruned > 0) logger.info(this.#texts.pruned(pruned, keep));
    return pruned;
  }

  /** Puts the files back where they came from, or below another folder. */
  async restoreBackup(id: string, target?: string): Promise<DjRestoreResult> {
    try {
      const { files, volumePath, sourcePath } = await this.read(id);
      const folder = target ?? volumePath ?? sourcePath ?? '';
      const filesRestored = await this.#putBack({ backupId: id, folder, files });
      logger.info(this.#texts.restored(id, filesRestored));
      const failed = files.length - filesRestored;
      if (failed === 0) return { success: true, filesRestored };
      const refusal = new Refusal('partly-restored', { failed, count: files.length });
      return { success: false, filesRestored, ...failureOf(refusal) };
    } catch (error) {
      const failure = failureOf(error);
      logger.error(this.#texts.notRestored(id), failure.error);
      return { success: false, filesRestored: 0, ...failure };
    }
  }

  /** Tidies up after a process that was killed: removes half a backup, and finishes a restore. */
  async recover(): Promise<void> {
    await removeAbandonedDrafts(this.#root);
    const unfinished = await findUnfinished(this.#restoreNote());
    if (!unfinished) return;
    const filesRestored = await this.#putBack(unfinished);
    logger.info(`Finished the restore of backup ${unfinished.backupId} that was cut off: ${filesRestored} files`);
  }

  #putBack(restoration: Restoration): Promise<number> {
    const { backupId } = restoration;
    return this.whileInUse(backupId, () => putBack(restoration, this.#folderOf(backupId), this.#restoreNote()));
  }

  #restoreNote(): string {
    return join(this.#root, 'unfinished-restore.json');
  }

  protected async whileInUse<Result>(id: string, work: () => Promise<Result>): Promise<Result> {
    const folder = this.#folderOf(id);
    inUse.add(folder);
    try {
      return await work();
    } finally {
      inUse.delete(folder);
    }
  }

  /** Makes a backup and deletes the oldest. One that fails leaves nothing behind. */
  async create({ name, origin, folder, copy, contents }: NewBackup): Promise<DjBackupResult> {
    try {
      const createdAt = new Date().toISOString();
      // First, since the disk may be full of them.
      await removeAbandonedDrafts(this.#root);
      const { id, files } = await withDraft(this.#root, async (draft) => {
        const files = new BackupCopy(folder, draft);
        await copy(files);
        const manifest = { createdAt, ...origin, ...(contents?.(files.list) ?? { files: files.list }) };
        return { id: await this.#publish(draft, name, manifest), files };
      });
      logger.info(this.#texts.created(id, files));
      // This backup stays: where the clock went back, it counts as the oldest.
      await this.whileInUse(id, () => this.pruneBackups());
      const backupPath = this.#folderOf(id);
      return { success: true, backupId: id, backupPath, filesCopied: files.list.length, totalSize: files.totalSize };
    } catch (error) {
      const failure = failureOf(error);
      logger.error(this.#texts.failed, failure.error);
      return { success: false, ...failure };
    }
  }

  protected async read(id: string): Promise<DjBackupManifest> {
    const manifest: DjBackupManifest = JSON.parse(await readFile(join(this.#folderOf(id), MANIFEST), 'utf8'));
    if (Number.isNaN(Date.parse(manifest.createdAt))) throw new Refusal('backup-damaged', { id });
    return { ...manifest, files: manifest.files ?? [], id };
  }

  async #readAll(): Promise<DjBackupManifest[]> {
    if (!(await exists(this.#root))) return [];
    const manifests: DjBackupManifest[] = [];
    for (const entry of await listFolder(this.#root)) {
      if (!entry.isDirectory() || isDraft(entry.name)) continue;
      try {
        manifests.push(await this.read(entry.name));
      } catch {
        logger.debug(this.#texts.invalid, entry.name);
      }
    }
    return manifests.sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
  }

  /** Gives a finished backup its name, by which it is known from then on. Two of one name get folders of their own. */
  async #publish(draft: string, name: string, manifest: object): Promise<string> {
    for (let number = 1; ; number += 1) {
      const id = number === 1 ? name : `${name}-${number}`;
      const folder = this.#folderOf(id);
      if (await exists(folder)) continue;
      await writeFile(join(draft, MANIFEST), JSON.stringify({ id, ...manifest }, null, 2));
      try {
        await whenReleased(() => rename(draft, folder));
        return id;
      } catch (error) {
        if (!(await exists(folder))) throw error;
      }
    }
  }

  /** Only the name of a folder right in the root is an id. */
  #folderOf(id: string): string {
    if (['', '.', '..'].includes(id) || basename(id) !== id || isDraft(id)) throw new Refusal('no-such-backup', { id });
    return join(this.#root, id);
  }
}
