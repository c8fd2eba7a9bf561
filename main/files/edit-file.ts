import { createHash } from 'node:crypto';
import type { Stats } from 'node:fs';
import { open, readFile, realpath, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { giveWay, inGroups } from '../concurrency';
import { withOwnCopy } from './leftovers';
import { exists, isNotFound } from './not-found';
import { flush } from './rewrite-file';
import { inTurn } from './turns';

/** As many as every system writes at once. */
const PIECES_AT_ONCE = 1000;
const COMPARED_AT_ONCE = 4 * 1024 * 1024;

/**
 * Gets a file's bytes, none when there is no file, and answers the new ones, or none to leave everything as it is. A
 * big file is best answered in pieces, of which most are parts of the old one.
 */
export type ContentEdit = (content: Buffer | undefined) => NewContent | Promise<NewContent>;
type NewContent = Buffer | readonly Buffer[] | undefined;

/**
 * Gives one of the user's files another content, or makes it. The content is written beside the file and read back
 * before it takes its place: whenever the process ends, the old file or the new one is there, whole. Edits of one file
 * wait for each other. Answers whether anything was written.
 */
export async function editFile(path: string, edit: ContentEdit): Promise<boolean> {
  return inTurn(path, async () => {
    // A link stays a link: the file behind it is changed.
    const target = (await exists(path)) ? await realpath(path) : path;
    const before = await statusOf(target);
    const content = await edit(before && (await readFile(target)));
    if (content) await replaceFile(target, Buffer.isBuffer(content) ? [content] : content, before);
    return content !== undefined;
  });
}

async function replaceFile(target: string, pieces: readonly Buffer[], before: Stats | undefined): Promise<void> {
  // The same name each time: a new attempt uses up what an interrupted one left behind.
  const copy = join(
    dirname(target),
    `.harbenlow-${createHash('sha256').update(target).digest('hex').slice(0, 16)}.tmp`,
  );
  await withOwnCopy(copy, async () => {
    await rm(copy, { force: true });
    await writePieces(copy, pieces, before?.mode);
    await flush(copy);
    if (!(await holds(await readFile(copy), pieces)))
      throw new Error('Verification failed: written content does not match');
    const now = await statusOf(target);
    if (now?.ino !== before?.ino || now?.size !== before?.size || now?.mtimeMs !== before?.mtimeMs)
      throw new Error(`${target} was changed by another program while it was being written`);
    await rename(copy, target);
  });
}

async function writePieces(path: string, pieces: readonly Buffer[], mode: number | undefined): Promise<void> {
  const file = await open(path, 'wx', mode);
  try {
    for (const group of inGroups(pieces, PIECES_AT_ONCE)) await file.writev(group);
  } finally {
    await file.close();
  }
}

/** Compares a part at a time: with a big file at once, everything else would stand still. */
async function holds(content: Buffer, pieces: readonly Buffer[]): Promise<boolean> {
  let position = 0;
  let compared = 0;
  for (const piece of pieces) {
    for (let start = 0; start < piece.length; start += COMPARED_AT_ONCE) {
      const part = piece.subarray(start, start + COMPARED_AT_ONCE);
      if (!part.equals(content.subarray(position, position + part.length))) return false;
      position += part.length;
      if (position - compared < COMPARED_AT_ONCE) continue;
      compared = position;
      await giveWay();
    }
  }
  return position === content.length;
}

async function statusOf(path: string): Promise<Stats | undefined> {
  try {
    return await stat(path);
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
}
