import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join, parse } from 'node:path';
import type { FolderEntry, FolderListing } from '../page/protocol';

/** Where each system attaches other volumes. */
const VOLUMES: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['/Volumes'],
  linux: [`/media/${process.env.USER}`, `/run/media/${process.env.USER}`, '/mnt'],
};

/** The folders inside a folder, without hidden ones. One that cannot be read shows as empty. */
export async function listFolder(path: string): Promise<FolderListing> {
  const parent = dirname(path);
  const [folders, places] = await Promise.all([foldersIn(path), listPlaces()]);
  return { path, parent: parent === path ? undefined : parent, folders, places };
}

export async function isFolder(path: string): Promise<boolean> {
  return stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
}

async function foldersIn(path: string): Promise<FolderEntry[]> {
  const entries = await readdir(path, { withFileTypes: true }).catch(() => []);
  const folders = await keepFolders(
    entries
      .filter((entry) => !entry.name.startsWith('.') && !entry.isFile())
      .map(({ name }) => ({ name, path: join(path, name) })),
  );
  return folders.sort((one, other) => one.name.localeCompare(other.name, undefined, { numeric: true }));
}

async function listPlaces(): Promise<FolderEntry[]> {
  const home = homedir();
  const own = ['Music', 'Downloads', 'Desktop', 'Documents'].map((name) => ({ name, path: join(home, name) }));
  const volumes = await Promise.all((VOLUMES[process.platform] ?? []).map(foldersIn));
  const system = { name: 'Computer', path: parse(home).root };
  return keepFolders([{ name: 'Home', path: home }, ...own, ...volumes.flat(), system]);
}

async function keepFolders(entries: FolderEntry[]): Promise<FolderEntry[]> {
  const found = await Promise.all(entries.map(({ path }) => isFolder(path)));
  return entries.filter((_, index) => found[index]);
}
