/*
 * Moves real files between folders made for each test, on one device and, where there is a second,
 * across two. Trouble with a drive is played by swapping one function of `fs.promises` during the
 * move, while all other calls reach the disk. What counts afterwards is which names and contents
 * are left on both sides, so that no song is lost and no half copy stays.
 */
import { execFileSync } from 'node:child_process';
import fs, {
  appendFileSync,
  linkSync,
  mkdirSync,
  type PathLike,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeFolderOnOtherDevice, makeUserFolder } from '../../tests/folders';
import { moveFile } from './move-file';
import { rewriteFile } from './rewrite-file';

/** Lets one call of the file system act in another way while some work is done. */
async function whileChanged<Name extends 'copyFile' | 'link' | 'unlink'>(
  name: Name,
  change: (typeof fs.promises)[Name],
  work: () => Promise<void>,
): Promise<void> {
  // The swap holds for the whole process, so work must be awaited to its end before the original
  // returns, and two such swaps must not overlap.
  const original = fs.promises[name];
  fs.promises[name] = change;
  // Carries the swap over to modules that imported the function by name; without it they would go
  // on calling the original.
  syncBuiltinESMExports();
  try {
    await work();
  } finally {
    fs.promises[name] = original;
    syncBuiltinESMExports();
  }
}

/**
 * The code is also the message, so tests can match it with `toThrow`, while code under test reads
 * `code` as on an error of Node.
 */
const failure = (code: string) => Object.assign(new Error(code), { code });

/**
 * Far from the present, so a time set by copying cannot pass for it, and in whole seconds, which
 * coarse file systems can keep.
 */
const YEARS_AGO = new Date('2015-06-01T12:00:00Z');

// Without a second device, the second round repeats the first on one device.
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

  test('keeps the file when its drive only says that it could not be removed', async () => {
    // Taken before the swap; looked up inside the replacement, it would call itself without end.
    const { unlink } = fs.promises;
    // The old name is really gone when the error comes. If the move took that error as a reason to
    // remove the new name too, the song would be lost.
    const unlinkAndFail = async (path: PathLike) => {
      await unlink(path);
      throw failure('EIO');
    };
    await whileChanged('unlink', unlinkAndFail, () => moveFile(from, to));
    expect(readFileSync(to, 'utf8')).toBe('a song');
  });

  test('takes the place of another file only when told to, and never that of a folder', async () => {
    writeFileSync(to, 'another song');
    await expect(moveFile(from, to)).rejects.toMatchObject({ reason: { key: 'place-taken' } });
    expect(readFileSync(to, 'utf8')).toBe('another song');
    await moveFile(from, to, { replace: true });
    expect(readFileSync(to, 'utf8')).toBe('a song');

    // The last move freed this name, so a folder can now stand there: first as the target of a
    // file, then as the thing to be moved.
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
  // Two names for one file are the state between linking the new name and unlinking the old. The
  // target exists, yet it must not count as taken by another file.
  linkSync(from, to);
  await moveFile(from, to);
  expect(readdirSync(folder)).toEqual(['new.mp3']);
  rmSync(folder, { recursive: true });
});

// On Windows, a song never has two names.
test.skipIf(process.platform === 'win32')(
  'is not done when the drive is pulled while a file has both names',
  async () => {
    const drive = makeUserFolder();
    const [from, to] = [join(drive, 'old.mp3'), join(drive, 'new.mp3')];
    writeFileSync(from, 'a song');
    // Both names vanish with the folder, so `ENOENT` does not prove here that only the old one was
    // removed, and the move must fail.
    const pull = async () => {
      renameSync(drive, `${drive}-away`);
      throw failure('ENOENT');
    };
    await whileChanged('unlink', pull, () => expect(moveFile(from, to)).rejects.toThrow('ENOENT'));
    renameSync(`${drive}-away`, drive);
    // With the drive back, both names are there again, and a second move finishes the first.
    await moveFile(from, to);
    expect(readdirSync(drive)).toEqual(['new.mp3']);
    rmSync(drive, { recursive: true });
  },
);

test('of two files that go to one place at once, none is lost on a drive that knows one name a file', async () => {
  const folder = makeUserFolder();
  for (const name of ['1', '2']) writeFileSync(join(folder, name), name);
  // Stands for a file system without hard links, where a move cannot claim the new name by
  // linking.
  const refuse = () => Promise.reject(failure('EPERM'));
  await whileChanged('link', refuse, async () => {
    const moves = ['1', '2'].map((name) => moveFile(join(folder, name), join(folder, 'song.mp3')));
    const outcomes = await Promise.allSettled(moves);
    // Either move may win, hence the sorting.
    expect(outcomes.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  });
  // Compares contents, not names: if `1` wins, `song.mp3` holds 1 and the file `2` still holds 2.
  // An overwritten song would leave one content only.
  expect(
    readdirSync(folder)
      .map((name) => readFileSync(join(folder, name), 'utf8'))
      .sort(),
  ).toEqual(['1', '2']);
  rmSync(folder, { recursive: true });
});

test('a disk that runs full leaves the file where it was and nothing else behind', async ({ skip }) => {
  const target = makeFolderOnOtherDevice() ?? skip('There is no other device.');
  const source = makeUserFolder();
  const from = join(source, 'song.mp3');
  writeFileSync(from, 'a song');
  // Where no tool of the system copies it.
  vi.spyOn(process, 'platform', 'get').mockReturnValue('freebsd');
  // Leaves four of the six bytes at the target before it fails, so there is something to clean up.
  const copyHalf = async (_from: PathLike, to: PathLike) => {
    writeFileSync(to, 'a so');
    throw failure('ENOSPC');
  };
  await whileChanged('copyFile', copyHalf, () =>
    expect(moveFile(from, join(target, 'song.mp3'))).rejects.toThrow('ENOSPC'),
  );
  vi.restoreAllMocks();
  expect(readFileSync(from, 'utf8')).toBe('a song');
  expect(readdirSync(target)).toEqual([]);
  rmSync(source, { recursive: true });
  rmSync(target, { recursive: true });
});

test('what the file manager keeps with a song goes with it', async ({ skip }) => {
  const [folder, target] = [makeUserFolder(), makeFolderOnOtherDevice() ?? makeUserFolder()];
  const [song, moved] = [join(folder, 'song.mp3'), join(target, 'song.mp3')];
  writeFileSync(song, 'a song');
  // Node has no functions for extended attributes, so Python sets and reads them.
  const python = (script: string, ...values: string[]) =>
    execFileSync('python3', ['-c', `import os, sys; ${script}`, ...values], { encoding: 'utf8', stdio: 'pipe' });
  const starsOf = (path: string) =>
    python("print(os.getxattr(sys.argv[1], 'user.baloo.rating').decode())", path).trim();
  try {
    python("os.setxattr(sys.argv[1], 'user.baloo.rating', b'8')", song);
  } catch {
    skip('There is no way to keep anything with a file here.');
  }
  // The added `!` proves that the content was rewritten, so the stars did not survive merely
  // because nothing happened.
  await rewriteFile(song, (copy) => appendFileSync(copy, '!'));
  expect([starsOf(song), readFileSync(song, 'utf8')]).toEqual(['8', 'a song!']);
  await moveFile(song, moved);
  expect([starsOf(moved), readFileSync(moved, 'utf8')]).toEqual(['8', 'a song!']);
  for (const path of [folder, target]) rmSync(path, { recursive: true });
});
