import fs, {
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { makeFolderOnOtherDevice, makeUserFolder } from '../../tests/folders';
import { moveFile, PlaceTakenError } from './move-file';

const YEARS_AGO = new Date('2015-06-01T12:00:00Z');

describe.each([
  ['on one device', makeUserFolder],
  ['across devices', () => makeFolderOnOtherDevice() ?? makeUserFolder()],
])('%s', (_where, makeTargetFolder) => {
  let source: string;
  let target: string;
  let from: string;
  let to: string;
  beforeEach(() => {
    source = makeUserFolder();
    target = makeTargetFolder();
    from = join(source, 'song.mp3');
    to = join(target, 'song.mp3');
    writeFileSync(from, 'a song');
    utimesSync(from, YEARS_AGO, YEARS_AGO);
  });
  afterEach(() => {
    rmSync(source, { recursive: true });
    rmSync(target, { recursive: true });
  });

  test('moves a file with its time', async () => {
    await moveFile(from, to);
    expect(readdirSync(source)).toEqual([]);
    expect(readdirSync(target)).toEqual(['song.mp3']);
    expect(readFileSync(to, 'utf8')).toBe('a song');
    expect(statSync(to).mtime).toEqual(YEARS_AGO);
  });

  test('takes the place of another file only when told to, and never that of a folder', async () => {
    writeFileSync(to, 'another song');
    await expect(moveFile(from, to)).rejects.toThrow(PlaceTakenError);
    expect(readFileSync(to, 'utf8')).toBe('another song');
    await moveFile(from, to, { replace: true });
    expect(readFileSync(to, 'utf8')).toBe('a song');

    mkdirSync(from);
    await expect(moveFile(to, from, { replace: true })).rejects.toThrow();
    await expect(moveFile(from, join(target, 'folder'))).rejects.toThrow(/is a folder/);
    expect(readFileSync(to, 'utf8')).toBe('a song');
    expect(readdirSync(target)).toEqual(['song.mp3']);
  });
});

test('ends a move that was cut off when the file had both names', async () => {
  const folder = makeUserFolder();
  const [from, to] = [join(folder, 'old.mp3'), join(folder, 'new.mp3')];
  writeFileSync(from, 'a song');
  linkSync(from, to);
  await moveFile(from, to);
  expect(readdirSync(folder)).toEqual(['new.mp3']);
  rmSync(folder, { recursive: true });
});

test('a disk that runs full leaves the file where it was and nothing else behind', async ({ skip }) => {
  const target = makeFolderOnOtherDevice() ?? skip('There is no other device.');
  const source = makeUserFolder();
  const from = join(source, 'song.mp3');
  writeFileSync(from, 'a song');
  const { copyFile } = fs.promises;
  fs.promises.copyFile = async (_from, to) => {
    writeFileSync(to as string, 'a so');
    throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' });
  };
  syncBuiltinESMExports();
  try {
    await expect(moveFile(from, join(target, 'song.mp3'))).rejects.toThrow('ENOSPC');
  } finally {
    fs.promises.copyFile = copyFile;
    syncBuiltinESMExports();
  }
  expect(readFileSync(from, 'utf8')).toBe('a song');
  expect(readdirSync(target)).toEqual([]);
  rmSync(source, { recursive: true });
  rmSync(target, { recursive: true });
});
