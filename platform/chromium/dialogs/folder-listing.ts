import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join, parse } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { findUserFolders } from '../../windows-folders';
import type { FolderEntry, FolderListing, Place } from '../page/protocol';

const ANSWER_LIMIT_MS = 2000;

/** Where each system attaches other volumes. */
const VOLUMES: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['/Volumes'],
  linux: [`/media/${process.env.USER}`, `/run/media/${process.env.USER}`, '/mnt'],
};

const OWN_FOLDERS = [
  ['music', 'Music'],
  ['downloads', 'Downloads'],
  ['desktop', 'Desktop'],
  ['documents', 'Documents'],
] as const;

/** The folders inside a folder, without hidden ones. One that cannot be read shows as empty. */
export async function listFolder(path: string): Promise<FolderListing> {
  const parent = dirname(path);
  const [folders, places] = await Promise.all([foldersIn(path), listPlaces()]);
  return { path, parent: parent === path ? undefined : parent, folders, places };
}

export async function isFolder(path: string): Promise<boolean> {
  return (await ask(`stat ${path}`, () => stat(path)))?.isDirectory() ?? false;
}

async function foldersIn(path: string): Promise<FolderEntry[]> {
  const entries = (await ask(`read ${path}`, () => readdir(path, { withFileTypes: true }))) ?? [];
  const folders = await keepFolders(
    entries
      .filter((entry) => !entry.name.startsWith('.') && !entry.isFile())
      .map(({ name }) => ({ name, path: join(path, name) })),
  );
  return folders.sort((one, other) => one.name.localeCompare(other.name, undefined, { numeric: true }));
}

const asked = new Map<string, Promise<unknown>>();

/**
 * The answer of the file system; none when the call fails, or when the drive does not answer in time. A call that still
 * waits is not made again, since each would hold a thread of its own.
 */
async function ask<Answer>(name: string, call: () => Promise<Answer>): Promise<Answer | undefined> {
  const earlier = asked.get(name) as Promise<Answer | undefined> | undefined;
  const answer = earlier ?? call().catch(() => undefined);
  asked.set(name, answer);
  void answer.then(() => asked.delete(name));
  return Promise.race([answer, pause(ANSWER_LIMIT_MS, undefined, { ref: false })]);
}

async function listPlaces(): Promise<Place[]> {
  const home = homedir();
  const moved = process.platform === 'win32' ? findUserFolders() : {};
  const own = OWN_FOLDERS.map(([key, folder]) => ({ name: { key }, path: moved[key] ?? join(home, folder) }));
  const volumes = await Promise.all((VOLUMES[process.platform] ?? []).map(foldersIn));
  const drives = process.platform === 'win32' ? [...'CDEFGHIJKLMNOPQRSTUVWXYZ'].map((letter) => `${letter}:\\`) : [];
  const places: Place[] = [
    { name: { key: 'home' }, path: home },
    ...own,
    ...volumes.flat(),
    ...drives.map((path) => ({ name: path, path })),
    ...(drives.length > 0 ? [] : [{ name: { key: 'computer' } as const, path: parse(home).root }]),
  ];
  return keepFolders(places);
}

async function keepFolders<Entry extends Place>(entries: Entry[]): Promise<Entry[]> {
  const found = await Promise.all(entries.map(({ path }) => isFolder(path)));
  return entries.filter((_, index) => found[index]);
}
