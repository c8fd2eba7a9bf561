import { createHash } from 'node:crypto';
import type { Stats } from 'node:fs';
import { readFile, realpath, rename, rm, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { exists, isNotFound } from './not-found';
import { flush } from './rewrite-file';
import { inTurn } from './turns';

/** Gets a file's bytes, none when there is no file, and answers the new ones, or none to leave everything as it is. */
export type ContentEdit = (content: Buffer | undefined) => Buffer | undefined | Promise<Buffer | undefined>;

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
    if (content) await replaceFile(target, content, before);
    return content !== undefined;
  });
}

async function replaceFile(target: string, content: Buffer, before: Stats | undefined): Promise<void> {
  // The same name each time: a new attempt uses up what an interrupted one left behind.
  const copy = join(
    dirname(target),
    `.harbenlow-${createHash('sha256').update(target).digest('hex').slice(0, 16)}.tmp`,
  );
  try {
    await rm(copy, { force: true });
    await writeFile(copy, content, { mode: before?.mode });
    await flush(copy);
    if (!content.equals(await readFile(copy))) throw new Error('Verification failed: written content does not match');
    const now = await statusOf(target);
    if (now?.ino !== before?.ino || now?.size !== before?.size || now?.mtimeMs !== before?.mtimeMs)
      throw new Error(`${target} was changed by another program while it was being written`);
    await rename(copy, target);
  } catch (error) {
    await rm(copy, { force: true });
    throw error;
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
