import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isNotFound } from '../../files/not-found';
import { logger } from '../../logger';

/** Names the process that works on the folder. */
const DRAFT_NAME = /^\.harbenlow-(\d+)-/;

/** Whether a folder among the backups is none yet, or none any more. */
export const isDraft = (name: string) => DRAFT_NAME.test(name);

const inUse = new Set<string>();

/** Works in a new folder among the backups that no list shows. What is not moved out of it goes with it. */
export async function withDraft<Result>(root: string, work: (draft: string) => Promise<Result>): Promise<Result> {
  const name = `.harbenlow-${process.pid}-${randomUUID()}`;
  inUse.add(name);
  try {
    await mkdir(join(root, name), { recursive: true });
    return await work(join(root, name));
  } finally {
    await remove(join(root, name));
    inUse.delete(name);
  }
}

/** Removes those of processes that ended before they were done. */
export async function removeAbandonedDrafts(root: string): Promise<void> {
  const names = await readdir(root).catch((error) => {
    if (isNotFound(error)) return [];
    throw error;
  });
  for (const name of names) {
    const [, processId] = DRAFT_NAME.exec(name) ?? [];
    if (processId && !inUse.has(name) && !isOfAnother(Number(processId))) await remove(join(root, name));
  }
}

/** It takes up space and does no harm: what cannot be removed now is tried again. */
async function remove(draft: string): Promise<void> {
  await rm(draft, { recursive: true, force: true }).catch((error) => logger.warn(`Could not remove ${draft}:`, error));
}

/** Whether a process runs that is not this one. */
function isOfAnother(processId: number): boolean {
  if (processId === process.pid) return false;
  try {
    return process.kill(processId, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}
