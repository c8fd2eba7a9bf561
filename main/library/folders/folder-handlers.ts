/*
 * Registers the requests by which the window picks folders and save paths, writes text files, and
 * lists or removes music folders. Folders that go back to the window first pass through a check of
 * their state on disk. Those checks ask the drive itself, and a failed question turns into a plain
 * false, so one bad folder does not spoil the whole list.
 */
import { randomUUID } from 'node:crypto';
import { readdir, unlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FolderInfo } from '../../../common/library';
import { desktopShell } from '../../../platform/desktop-shell';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { logger } from '../../logger';
import { handleWithAuth } from '../../shell/requests';
import type { FolderRepository } from './folder-repository';
import type { AddedFolder, FolderService } from './folder-service';
import { writeTextFile } from './write-text-file';

interface FolderServices {
  folders: Pick<FolderRepository, 'getAllFolders'>;
  folderService: FolderService;
}

export function setupFolderHandlers({ folders, folderService }: FolderServices): void {
  handleWithAuth(
    'folder:showDialog',
    async () => {
      const title = { key: 'select-folders' } as const;
      const paths = await desktopShell().dialogs.chooseFolders({ title, multiple: true });
      // A dismissed dialog gives no paths, so an empty list is added and an empty list returned.
      return Promise.all((await folderService.addFolders(paths ?? [])).map(toFolderInfo));
    },
    { failure: 'Error showing folder dialog:' },
  );

  handleWithAuth(
    'folder:showDirectoryPicker',
    async (_request, options = {}) => {
      const { title, buttonLabel, defaultPath } = options;
      const paths = await desktopShell().dialogs.chooseFolders({ title, buttonLabel, defaultPath });
      return paths?.[0] ?? null;
    },
    { failure: 'Error showing directory picker:', failedAnswer: null },
  );

  handleWithAuth(
    'file:saveDialog',
    async (_request, options = {}) => {
      const { title, defaultPath, filters = [{ name: 'All Files', extensions: ['*'] }] } = options;
      const dialog = { title: title ?? ({ key: 'save-file' } as const), defaultPath, filters };
      return (await desktopShell().dialogs.chooseSavePath(dialog)) ?? null;
    },
    { failure: 'Error showing save dialog:', failedAnswer: null },
  );

  handleWithAuth('file:write', (_request, filePath, content) => writeTextFile(filePath, content));

  handleWithAuth('folder:getAll', () => Promise.all(folders.getAllFolders().map(toFolderInfo)), {
    failure: 'Error getting folders from database:',
  });

  handleWithAuth('folder:remove', (_request, folderId) => folderService.removeFolder(folderId), {
    failure: 'Error removing folder from database:',
    failedAnswer: false,
  });
}

/**
 * Adds to a folder what the disk says about it. An offline volume is not tested for writing; there
 * the only question is whether something else now exists at the path.
 */
async function toFolderInfo({ createdAt: _, ...added }: AddedFolder): Promise<FolderInfo> {
  const { path, isVolumeOnline } = added;
  const isWritable = isVolumeOnline && (await askDrive(path, () => checkFolderWritable(path)).catch(() => false));
  const folder = { ...added, isWritable };
  if (!isVolumeOnline) {
    const isReplaced = await askDrive(path, () => exists(path)).catch(() => false);
    return isReplaced ? { ...folder, isReplaced } : folder;
  }
  if (isWritable) return folder;
  // Missing is asked before unreadable, because listing a folder that does not exist fails too and
  // would pass for a lack of rights.
  if (await isGone(path)) return { ...folder, isMissing: true };
  return (await isUnreadable(path)) ? { ...folder, isUnreadable: true } : folder;
}

/** Only when that is certain. */
function isGone(path: string): Promise<boolean> {
  return askDrive(path, async () => !(await exists(path))).catch(() => false);
}

/** Only listing tells: macOS says yes to whoever asks, and then refuses. A drive that is silent says nothing of that. */
function isUnreadable(path: string): Promise<boolean> {
  // Two failures are kept apart: a refused listing becomes true in here, while a drive that gives
  // no answer rejects outside and becomes false.
  const list = () =>
    readdir(path).then(
      () => false,
      () => true,
    );
  return askDrive(path, list).catch(() => false);
}

/** Rights alone do not tell: only writing shows what a drive allows. */
async function checkFolderWritable(folder: string): Promise<boolean> {
  // The random part keeps checks that run at the same time from meeting in one file.
  const probe = join(folder, `.harbenlow-write-check-${randomUUID()}`);
  try {
    // The wx flag fails if the file exists, so nothing already in the folder can be overwritten.
    await writeFile(probe, '', { flag: 'wx' });
  } catch {
    return false;
  }
  // The write has succeeded by now, so a leftover probe is logged but does not change the answer.
  await unlink(probe).catch((error) => logger.warn(`Could not remove ${probe}:`, error));
  return true;
}
