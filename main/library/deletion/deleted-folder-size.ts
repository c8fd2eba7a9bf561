import { mkdir, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { DeletedFilesSize } from '../../../common/library';
import { logger } from '../../logger';

const LIFETIME = 5 * 60_000;

/** What the Deleted folder takes up on the disk, counted at most every five minutes. */
export class DeletedFolderSize {
  #answer: { size: Promise<DeletedFilesSize>; time: number } | undefined;

  constructor(private readonly folder: string) {}

  get(): Promise<DeletedFilesSize> {
    if (!this.#answer || Date.now() - this.#answer.time >= LIFETIME) {
      const answer = { size: this.#calculate(), time: Date.now() };
      answer.size.catch(() => {
        if (this.#answer === answer) this.invalidate();
      });
      this.#answer = answer;
    }
    return this.#answer.size;
  }

  invalidate(): void {
    this.#answer = undefined;
  }

  async #calculate(): Promise<DeletedFilesSize> {
    logger.info(`Calculating size of deleted folder: ${this.folder}`);
    await mkdir(this.folder, { recursive: true });
    const total = { sizeBytes: 0, fileCount: 0 };
    for (const name of await readdir(this.folder)) {
      // Hidden files are the system's own.
      if (name.startsWith('.')) continue;
      try {
        const status = await stat(join(this.folder, name));
        if (!status.isFile()) continue;
        total.sizeBytes += status.size;
        total.fileCount += 1;
      } catch (error) {
        logger.warn(`Error reading file stats for ${name}:`, error);
      }
    }
    logger.info(`Deleted folder size: ${total.sizeBytes} bytes (${total.fileCount} files)`);
    return total;
  }
}
