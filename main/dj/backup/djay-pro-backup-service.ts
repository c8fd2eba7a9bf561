/*
 * Backs up a djay Pro library file together with the items beside it, through the shared backup
 * steps of the class it extends.
 */
import { basename, dirname } from 'node:path';
import { Refusal } from '../../../common/refusal';
import { isReadable } from '../../files/not-found';
import { BackupService, backupRoot, type DjBackupResult, uniqueName } from './backup-service';
import { backupTexts } from './backup-texts';

/**
 * 500 × 1024 × 1024 is 524,288,000 bytes.
 */
const SIZE_LIMIT = 500 * 1024 * 1024;
const COMPANIONS = ['djay Preset Library.plist', 'Presets', 'AnalysisCache'];

export class DjayProBackupService extends BackupService {
  constructor(root = backupRoot('DjayPro'), maxBackups?: number) {
    super(backupTexts.djay, root, maxBackups);
  }

  /** Saves a library file and what djay Pro keeps beside it, as far as there is room. */
  async createBackup(databasePath: string, reason: string): Promise<DjBackupResult> {
    const sourcePath = dirname(databasePath);
    return this.create({
      name: uniqueName('djay'),
      origin: { sourcePath, reason },
      folder: sourcePath,
      copy: async (files) => {
        if (!(await isReadable(databasePath))) throw new Refusal('no-djay-database', { path: databasePath });
        // Set before the first file is added, so that it is in place for the database too.
        files.limit = { size: SIZE_LIMIT, name: 'djay Pro backup' };
        await files.addDatabase(basename(databasePath));
        // Without the database there is no backup, even if the companions could be copied.
        if (files.list.length === 0) throw new Refusal('djay-not-copied');
        // The answer is not looked at: a companion that is not there does not fail the backup.
        for (const item of COMPANIONS) await files.add(item);
      },
    });
  }
}
