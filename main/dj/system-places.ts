import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import nativePath, { type PlatformPath } from 'node:path';
import { findUserFolders } from '../../platform/windows-folders';

/** Where the system keeps things, and how it writes paths. A test hands in those of another system. */
export interface SystemPlaces {
  platform: NodeJS.Platform;
  home: string;
  /** The folder that lists the mounted drives; none on Windows, where they have letters. */
  mountFolder: string | undefined;
  /** What programs keep for a user who moves between computers, and for this computer alone. */
  applicationData: string;
  localApplicationData: string;
  /** The user's own folders, wherever they were moved. */
  music: string;
  documents: string;
  path: PlatformPath;
}

/** Read at each call: a user folder can be another one by then. */
export function systemPlaces(): SystemPlaces {
  const { platform, env } = process;
  const home = homedir();
  const own = { music: nativePath.join(home, 'Music'), documents: nativePath.join(home, 'Documents') };
  if (platform === 'win32') {
    const { music = own.music, documents = own.documents } = findUserFolders();
    return {
      platform,
      home,
      mountFolder: undefined,
      applicationData: env.APPDATA ?? nativePath.join(home, 'AppData', 'Roaming'),
      localApplicationData: env.LOCALAPPDATA ?? nativePath.join(home, 'AppData', 'Local'),
      music,
      documents,
      path: nativePath,
    };
  }
  const isMac = platform === 'darwin';
  const applicationData = nativePath.join(home, ...(isMac ? ['Library', 'Application Support'] : ['.config']));
  return {
    platform,
    home,
    mountFolder: env.HARBENLOW_MOUNT_FOLDER ?? (isMac ? '/Volumes' : '/media'),
    applicationData,
    localApplicationData: applicationData,
    ...own,
    path: nativePath,
  };
}

/** The folders of the drives that are mounted now. None when they cannot be listed, as on a system without that folder. */
export async function mountedDrives({ mountFolder, path }: SystemPlaces): Promise<string[]> {
  if (!mountFolder) return [];
  const names = await readdir(mountFolder).catch(() => []);
  return names.filter((name) => !name.startsWith('.')).map((name) => path.join(mountFolder, name));
}
