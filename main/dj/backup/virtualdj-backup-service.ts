/*
 * Backs up a fixed choice of files and folders from one VirtualDJ folder, through the shared
 * backup steps of the class it extends.
 */
import { Refusal } from '../../../common/refusal';
import { removeLeftoversIn } from '../../files/leftovers';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { BackupService, backupRoot, type DjBackupResult, uniqueName } from './backup-service';
import { backupTexts } from './backup-texts';

const ITEMS = ['database.xml', 'history.txt', 'Mappers', 'Plugins', 'Skins', 'Playlists', 'MyLists'];

export class VirtualDJBackupService extends BackupService {
  constructor(root = backupRoot('VirtualDJ'), maxBackups?: number) {
    super(backupTexts.virtualdj, root, maxBackups);
  }

  /** Saves one VirtualDJ folder. */
  async createBackup(sourcePath: string, reason: string): Promise<DjBackupResult> {
    return this.create({
      name: uniqueName('vdj'),
      origin: { sourcePath, reason },
      folder: sourcePath,
      copy: async (files) => {
        // Has to be checked first: in a missing folder each item would merely be skipped, and an
        // empty backup could pass for a good one.
        if (!(await isReadable(sourcePath))) throw new Refusal('no-virtualdj-folder', { path: sourcePath });
        await removeLeftoversIn(sourcePath);
        for (const item of ITEMS) {
          // Only an item that is not there is skipped. An error while copying is not caught here
          // and ends the copying.
          if (!(await files.add(item))) logger.debug(`VirtualDJ backup: skipping ${item} (not found)`);
        }
      },
    });
  }
}
