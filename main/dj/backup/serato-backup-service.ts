import { stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { DjRestoreResult } from '../../../common/dj-crates';
import { failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { removeLeftoversIn } from '../../files/leftovers';
import { exists, isReadable } from '../../files/not-found';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';
import { systemPlaces } from '../system-places';
import { BackupService, backupRoot, type DjBackupResult } from './backup-service';
import { backupTexts } from './backup-texts';

/** Backups of the "_Serato_" folders of all drives, and beside them those of Serato's own database. */
export class SeratoBackupService extends BackupService {
  readonly #databases: BackupService;

  constructor(root = backupRoot('Serato'), maxBackups?: number) {
    super(backupTexts.serato, root, maxBackups);
    this.#databases = new BackupService(backupTexts.seratoDatabase, join(root, 'sqlite'));
  }

  /** Saves the crates, the track list and the older play logs of one drive. */
  async createBackup(volumePath: string, reason: string): Promise<DjBackupResult> {
    return this.create({
      name: nameNow(),
      origin: { volumePath, reason },
      folder: volumePath,
      copy: async (files) => {
        const folder = join(volumePath, '_Serato_');
        if (!(await isReadable(folder))) throw new Refusal('no-serato-folder', { path: folder });
        await removeLeftoversIn(folder);
        await files.add('_Serato_/database V2');
        if (!(await files.addFiles('_Serato_/Subcrates', ['.crate']))) logger.debug('No Subcrates folder to backup');
        if (!(await files.addFiles('_Serato_/History', ['.session', '.crate'])))
          logger.debug('No History folder to backup');
      },
    });
  }

  /** Saves "master.sqlite", the library of newer versions. */
  async createSqliteBackup(sourcePath: string, reason: string): Promise<DjBackupResult> {
    const result = await this.#databases.create({
      name: `${nameNow()}-sqlite`,
      origin: { sourcePath, reason },
      folder: dirname(sourcePath),
      copy: async (files) => {
        if (!(await files.addDatabase(basename(sourcePath))))
          throw new Refusal('no-serato-database', { path: sourcePath });
      },
      contents: ([file]) => ({ size: file?.size, mtime: file?.mtime }),
    });
    return result.success ? { ...result, backupPath: join(result.backupPath, basename(sourcePath)) } : result;
  }

  override async recover(): Promise<void> {
    await super.recover();
    await this.#databases.recover();
  }

  /** What stands there now is saved first, unless there is nothing: then the folder itself was lost. */
  override async restoreBackup(id: string, targetVolume?: string): Promise<DjRestoreResult> {
    try {
      const volume = targetVolume ?? (await this.read(id)).volumePath ?? '';
      return await this.whileInUse(id, async () => {
        const isLost = (await exists(volume)) && !(await exists(join(volume, '_Serato_')));
        if (isLost && (await isMountPoint(volume))) return failure(new Refusal('drive-away', { path: volume }));
        if (!isLost) {
          const safety = await this.createBackup(volume, `Pre-restore safety backup before restoring ${id}`);
          if (!safety.success) return failure(new Refusal('no-safety-backup', { reason: safety }));
        }
        return super.restoreBackup(id, volume);
      });
    } catch (error) {
      return failure(new Refusal('not-restored', { reason: error as Error }));
    }
  }
}

/** Whether a folder only waits for its drive. What is put there now is hidden when the drive returns. */
async function isMountPoint(folder: string): Promise<boolean> {
  const { mountFolder } = systemPlaces();
  if (!mountFolder || !isWithin(mountFolder, folder)) return false;
  const [here, above] = await Promise.all([stat(folder), stat(mountFolder)]);
  return here.dev === above.dev;
}

function failure(refusal: Refusal): DjRestoreResult {
  logger.error(refusal.message);
  return { success: false, filesRestored: 0, ...failureOf(refusal) };
}

/** The time in UTC, as in "2026-12-21_17-53-13". */
function nameNow(): string {
  return new Date().toISOString().slice(0, 19).replace('T', '_').replaceAll(':', '-');
}
