import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';

/** A name in a folder and what stands behind it. Links are neither files nor folders. */
export interface FolderEntry {
  name: string;
  isFile(): boolean;
  isDirectory(): boolean;
}

/**
 * What a folder holds. On Windows, the listing calls all files and folders links that OneDrive, Dropbox and the like look
 * after. Only the file itself tells whether it is one.
 */
export async function listFolder(folder: string, platform = process.platform): Promise<FolderEntry[]> {
  const entries = await readdir(folder, { withFileTypes: true });
  if (platform !== 'win32') return entries;
  return Promise.all(entries.map((entry) => (entry.isSymbolicLink() ? lookAt(folder, entry) : entry)));
}

async function lookAt(folder: string, entry: FolderEntry): Promise<FolderEntry> {
  // What has gone since is neither, like a link.
  const status = await lstat(join(folder, entry.name)).catch(() => entry);
  return { name: entry.name, isFile: () => status.isFile(), isDirectory: () => status.isDirectory() };
}
