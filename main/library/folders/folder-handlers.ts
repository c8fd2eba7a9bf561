import { randomUUID } from 'node:crypto';
import { unlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FolderInfo } from '../../../common/library';
import { desktopShell } from '../../../platform/desktop-shell';
import { logger } from '../../logger';
import { handleWithAuth } from '../../shell/requests';
import { orElse } from '../attempt';
import type { FolderRepository, FolderWithVolume } from './folder-repository';
import { writeTextFile } from './write-text-file';

interface FolderServices {
  folders: FolderRepository;
  /** Resolves when no scan is at work on the folder any more. */
  notifyFolderRemoved(folderId: number): Promise<void>;
}

export function setupFolderHandlers({ folders, notifyFolderRemoved }: FolderServices): void {
  handleWithAuth('folder:showDialog', () =>
    orElse('Error showing folder dialog:', [], async () => {
      const options = { title: 'Select Folders', buttonLabel: 'Select', multiple: true };
      const paths = await desktopShell().dialogs.chooseFolders(options);
      return Promise.all((await folders.addFolders(paths ?? [])).map(toFolderInfo));
    }),
  );

  handleWithAuth('folder:showDirectoryPicker', (_request, options = {}) =>
    orElse('Error showing directory picker:', null, async () => {
      const { title = 'Select Folder', buttonLabel = 'Select', defaultPath } = options;
      const paths = await desktopShell().dialogs.chooseFolders({ title, buttonLabel, defaultPath });
      return paths?.[0] ?? null;
    }),
  );

  handleWithAuth('file:saveDialog', (_request, options = {}) =>
    orElse('Error showing save dialog:', null, async () => {
      const { title = 'Save File', defaultPath, filters = [{ name: 'All Files', extensions: ['*'] }] } = options;
      return (await desktopShell().dialogs.chooseSavePath({ title, defaultPath, filters })) ?? null;
    }),
  );

  handleWithAuth('file:write', (_request, filePath, content) => writeTextFile(filePath, content));

  handleWithAuth('folder:getAll', () => Promise.all(folders.getAllFolders().map(toFolderInfo)));

  handleWithAuth('folder:remove', async (_request, folderId) => {
    await notifyFolderRemoved(folderId);
    return folders.removeFolder(folderId);
  });
}

async function toFolderInfo({ id, path, volumeId, isVolumeOnline }: FolderWithVolume): Promise<FolderInfo> {
  return { id, path, volumeId, isVolumeOnline, isWritable: isVolumeOnline && (await checkFolderWritable(path)) };
}

/** Rights alone do not tell: only writing shows what a drive allows. */
async function checkFolderWritable(folder: string): Promise<boolean> {
  const probe = join(folder, `.harbenlow-write-check-${randomUUID()}`);
  try {
    await writeFile(probe, '', { flag: 'wx' });
  } catch {
    return false;
  }
  await unlink(probe).catch((error) => logger.warn(`Could not remove ${probe}:`, error));
  return true;
}
