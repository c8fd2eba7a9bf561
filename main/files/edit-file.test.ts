/*
 * Runs `editFile` on real files in a temporary folder that is made anew for each test and removed
 * afterwards. Besides the content, the tests list the folder, which shows whether the temporary
 * copy written beside the target is gone.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isWine } from '../../tests/wine';
import { editFile } from './edit-file';

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-edit-'));
  path = join(folder, 'list');
  writeFileSync(path, 'one');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * A missing file counts as empty text, so its first edit starts with a space.
 */
const add = (text: string) => (content: Buffer | undefined) => Buffer.from(`${content ?? ''} ${text}`);

test('loses none of several edits at once, and makes a file that is not there', async () => {
  await Promise.all(['two', 'three', 'four'].map((text) => editFile(path, add(text))));
  expect(readFileSync(path, 'utf8')).toBe('one two three four');
  await editFile(join(folder, 'new'), add('first'));
  expect(readFileSync(join(folder, 'new'), 'utf8')).toBe(' first');
  expect(readdirSync(folder)).toEqual(['list', 'new']);
});

// Wine has no links.
test.skipIf(isWine)('keeps a link and changes the file behind it', async () => {
  symlinkSync(path, join(folder, 'link'));
  // Renaming the copy onto the link itself would replace the link and leave `list` at "one".
  await editFile(join(folder, 'link'), add('two'));
  expect(readFileSync(path, 'utf8')).toBe('one two');
});

test('leaves the file alone when the edit fails, and when another program writes meanwhile', async () => {
  const fail = () => Promise.reject(new Error('no idea'));
  await expect(editFile(path, fail)).rejects.toThrow('no idea');
  // Runs after `editFile` has noted the file's status and before the rename. The size goes from 3
  // to 14 bytes, so the change shows even if the modification time stays equal.
  const beOvertaken = () => {
    writeFileSync(path, 'from elsewhere');
    return Buffer.from('ours');
  };
  await expect(editFile(path, beOvertaken)).rejects.toThrow('changed by another program');
  expect(readFileSync(path, 'utf8')).toBe('from elsewhere');
  expect(readdirSync(folder)).toEqual(['list']);
});

test('takes the new content in any number of pieces', async () => {
  // With the old content these are 2501 pieces, more than the 1000 written at once, so the order
  // across groups is tested too.
  const numbers = Array.from({ length: 2500 }, (_, number) => Buffer.from(`${number} `));
  await editFile(path, (content) => [content ?? Buffer.alloc(0), ...numbers]);
  expect(readFileSync(path, 'utf8')).toBe(`one${numbers.join('')}`);
});
