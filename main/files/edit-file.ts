import { createHash } from 'node:crypto';
import type { Stats } from 'node:fs';
import { open, readFile, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Refusal } from '../../common/refusal';
import { inGroups } from '../long-work';
import { behindLink } from './behind-link';
import { withOwnCopy } from './leftovers';
import { exists, isNotFound } from './not-found';
import { flush } from './rewrite-file';
import { inTurn } from './turns';
import { whenReleased } from './when-released';

/** How many pieces every system writes at once. */
const PIECES_AT_ONCE = 1000;
const BLOCK_SIZE = 1024 * 1024;

/**
 * Gets a file's bytes, none when there is no file, and answers the new ones, or none to leave everything as it is. A
 * big file is best answered in pieces, of which most are parts of the old one.
 */
type ContentEdit = (content: Buffer | undefined) => NewContent | Promise<NewContent>;
type NewContent = Buffer | readonly Buffer[] | undefined;

/**
 * Gives one of the user's files another content, or makes it. The content is written beside the file and read back
 * before it takes its place: whenever the process ends, the old file or the new one is there, whole. Edits of one file
 * wait for each other. Answers whether anything was written.
 */
export async function editFile(path: string, edit: ContentEdit): Promise<boolean> {
  return inTurn(path, async () => {
    const target = (await exists(path)) ? await behindLink(path) : path;
    const before = await statusOf(target);
    const content = await edit(before && (await readFile(target)));
    if (content) await replaceFile(target, Buffer.isBuffer(content) ? [content] : content, before);
    return content !== undefined;
  });
}

async function replaceFile(target: string, pieces: readonly Buffer[], before: Stats | undefined): Promise<void> {
  // The copy has the same name each time: a new attempt uses up what an interrupted one left behind.
  const copy = join(
    dirname(target),
    `.harbenlow-${createHash('sha256').update(target).digest('hex').slice(0, 16)}.tmp`,
  );
  await withOwnCopy(copy, async () => {
    await rm(copy, { force: true });
    await writePieces(copy, pieces, before?.mode);
    await flush(copy);
    if (!(await holds(copy, pieces))) throw new Refusal('not-verified');
    await whenReleased(async () => {
      const now = await statusOf(target);
      if (now?.ino !== before?.ino || now?.size !== before?.size || now?.mtimeMs !== before?.mtimeMs)
        throw new Refusal('changed-meanwhile', { path: target });
      await rename(copy, target);
    });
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

/**
 * Whether the pieces are all that stands in a file. It is read a part at a time into the same memory: the more of that is
 * taken at once, the longer everything stands still while unused memory is looked for.
 */
async function holds(path: string, pieces: readonly Buffer[]): Promise<boolean> {
  const file = await open(path);
  try {
    const block = Buffer.alloc(BLOCK_SIZE);
    const readOn = async () => block.subarray(0, (await file.read(block, 0, block.length, null)).bytesRead);
    let unread = await readOn();
    for (const piece of pieces) {
      for (let start = 0; start < piece.length; ) {
        const part = piece.subarray(start, start + unread.length);
        if (part.length === 0 || !part.equals(unread.subarray(0, part.length))) return false;
        start += part.length;
        unread = unread.subarray(part.length);
        if (unread.length === 0) unread = await readOn();
      }
    }
    return unread.length === 0;
  } finally {
    await file.close();
  }
}

async function statusOf(path: string): Promise<Stats | undefined> {
  try {
    return await stat(path);
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
}
