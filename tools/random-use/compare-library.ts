import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { filesBelow } from './songs';
import type { User } from './user';

/** A drive keeps its deleted songs in a folder of its own. */
const OF_DRIVE = /\/Harbenlow\/Deleted\//;

/** Scans everything; then the library and the disk must name the same files. Yields the differences. */
export async function compareLibrary(user: User): Promise<string[]> {
  // Refused while another scan is at work.
  while (!(await user.application.ask('library:scanStart'))) await setTimeout(500);
  const folders = await user.application.ask('folder:getAll');
  const online = folders.filter(({ isVolumeOnline }) => isVolumeOnline);
  const files = (await Promise.all(online.map(({ path }) => filesBelow(path)))).flat();
  const there = new Set(files.filter((path) => !OF_DRIVE.test(path)));
  const known = (await user.presentTracks()).map(({ filePath }) => filePath);
  const { items } = await user.application.ask('deleted-files:get-all', { limit: 10_000 });
  const restorable = new Set(items.map(({ deletedPath }) => deletedPath));
  const ownCopies = await filesBelow(join(user.home, 'Music', 'Harbenlow', 'Deleted')).catch((): string[] => []);
  const copies = [...ownCopies, ...files.filter((path) => OF_DRIVE.test(path))];
  return [
    ...known.filter((path) => !there.has(path)).map((path) => `In the library, not on the disk: ${path}`),
    ...[...there].filter((path) => !known.includes(path)).map((path) => `On the disk, not in the library: ${path}`),
    ...copies.filter((path) => !restorable.has(path)).map((path) => `Deleted, but cannot be restored: ${path}`),
  ];
}
