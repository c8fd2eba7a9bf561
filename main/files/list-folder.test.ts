/*
 * Lists a real folder while `readdir` is swapped for one that calls each entry a link, as the
 * listing of Windows does for looked-after files. `listFolder` then has to ask `lstat` about each
 * name, and the test compares what comes out as file and as folder.
 */
import fs, { type Dirent, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { isWine } from '../../tests/wine';
import { listFolder } from './list-folder';

test('files and folders that Windows lists as links, since OneDrive looks after them, are what they are', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'harbenlow-list-'));
  writeFileSync(join(folder, 'song.mp3'), '');
  mkdirSync(join(folder, 'Sets'));
  // Wine has no links.
  if (!isWine) symlinkSync(join(folder, 'song.mp3'), join(folder, 'link.mp3'));
  const { readdir } = fs.promises;
  const asLink = (entry: Dirent) =>
    Object.assign(entry, { isSymbolicLink: () => true, isFile: () => false, isDirectory: () => false });
  const listAsLinks = async (path: string) => (await readdir(path, { withFileTypes: true })).map(asLink);
  fs.promises.readdir = listAsLinks as unknown as typeof readdir;
  // `list-folder.ts` imports `readdir` by name, and such a binding follows the changed object only
  // after this call.
  syncBuiltinESMExports();
  try {
    const entries = await listFolder(folder, 'win32');
    const namesOf = (kind: 'isFile' | 'isDirectory') =>
      entries.filter((entry) => entry[kind]()).map(({ name }) => name);
    // `link.mp3` belongs in neither list, since `lstat` does not follow links.
    expect([namesOf('isFile'), namesOf('isDirectory')]).toEqual([['song.mp3'], ['Sets']]);
  } finally {
    fs.promises.readdir = readdir;
    syncBuiltinESMExports();
    rmSync(folder, { recursive: true });
  }
});
