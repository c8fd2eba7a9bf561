import { randomUUID } from 'node:crypto';
import { open, rename, stat } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { Refusal } from '../../common/refusal';
import { behindLink } from './behind-link';
import { copySong } from './copy-file';
import { withOwnCopy } from './leftovers';
import { inTurn } from './turns';
import { whenReleased } from './when-released';

/** When a file was last changed, before and after it was rewritten. */
export interface Rewriting {
  modifiedBefore: Date;
  modifiedAfter: Date;
}

/**
 * Changes one of the user's files. The change works on a copy beside it, which takes the file's place only when all
 * went well: at no moment is a half-written file the only one. Changes of one file wait for each other.
 */
export async function rewriteFile(path: string, change: (copy: string) => void | Promise<void>): Promise<Rewriting> {
  return inTurn(path, async () => rewrite(await behindLink(path), change));
}

async function rewrite(target: string, change: (copy: string) => void | Promise<void>): Promise<Rewriting> {
  // Hidden, so that no scan takes it for a song; with its extension, by which readers know the format.
  const copy = join(dirname(target), `.harbenlow-${randomUUID()}${extname(target)}`);
  const before = await stat(target);
  return withOwnCopy(copy, async () => {
    await copySong(target, copy);
    await change(copy);
    await flush(copy);
    const { mtime } = await stat(copy);
    await whenReleased(async () => {
      const now = await stat(target);
      if (now.ino !== before.ino || now.size !== before.size || now.mtimeMs !== before.mtimeMs)
        throw new Refusal('changed-meanwhile', { path: target });
      await rename(copy, target);
    });
    return { modifiedBefore: before.mtime, modifiedAfter: mtime };
  });
}

export async function flush(path: string): Promise<void> {
  // Windows flushes only what may be written. Elsewhere this also works for a file that is protected from that.
  const file = await open(path, process.platform === 'win32' ? 'r+' : 'r');
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}
