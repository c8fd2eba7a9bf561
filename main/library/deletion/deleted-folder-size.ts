/*
 * Counts the files in the Deleted folder and keeps the answer for five minutes, or until someone
 * calls invalidate. The promise is cached rather than the number, so requests that arrive during a
 * count share it instead of reading the folder again.
 */
import { mkdir, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { DeletedFilesSize } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import { unlessSilent } from '../../files/drive-calls';
import { logger } from '../../logger';
import type { Drives } from '../volumes/drives';

const LIFETIME_MS = 5 * 60_000;

/** What the Deleted folder takes up on the disk, counted at most every five minutes. */
export class DeletedFolderSize {
  readonly #folder: string;
  readonly #drives: Drives;
  /**
   * The time is that of the start of the count, so a slow count uses up part of its own lifetime.
   */
  #answer: { size: Promise<DeletedFilesSize>; time: number } | undefined;

  constructor(folder: string, drives: Drives) {
    this.#folder = folder;
    this.#drives = drives;
  }

  get(): Promise<DeletedFilesSize> {
    if (!this.#answer || Date.now() - this.#answer.time >= LIFETIME_MS) {
      const answer = { size: this.#calculate(), time: Date.now() };
      // A failed count must not be served for five minutes. The comparison protects a newer answer
      // that has taken its place meanwhile. Callers still see the error, as they hold the original
      // promise and not the one that catch returns.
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
    logger.info(`Calculating size of deleted folder: ${this.#folder}`);
    // This must come before mkdir, which could otherwise create the folder at the empty mount
    // point of a drive that is away.
    if (await this.#drives.isAway(this.#folder)) throw new Refusal('drive-away', { path: this.#folder });
    // A folder that does not exist yet is created, and so counts as 0 bytes in 0 files.
    await mkdir(this.#folder, { recursive: true });
    return unlessSilent([this.#folder], () => this.#measure());
  }

  async #measure(): Promise<DeletedFilesSize> {
    const total = { sizeBytes: 0, fileCount: 0 };
    for (const name of await readdir(this.#folder)) {
      // Hidden files are the system's own.
      if (name.startsWith('.')) continue;
      try {
        const status = await stat(join(this.#folder, name));
        // Subfolders are neither counted nor entered.
        if (!status.isFile()) continue;
        total.sizeBytes += status.size;
        total.fileCount += 1;
      } catch (error) {
        // A file can vanish between readdir and stat. It is left out, and the rest still counts.
        logger.warn(`Error reading file stats for ${name}:`, error);
      }
    }
    logger.info(`Deleted folder size: ${total.sizeBytes} bytes (${total.fileCount} files)`);
    return total;
  }
}
