import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { readdir, rename, rm, statfs } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import { Refusal } from '../../../common/refusal';
import { flush } from '../../files/rewrite-file';
import { renameAtOnce, whenReleased } from '../../files/when-released';
import { logger } from '../../logger';

/** The program alone is much larger: where it found no room, less than this can be left beside its first part. */
const FULL_BELOW_BYTES = 1_000_000;
/** Windows removes nothing that a virus scanner reads. That is soon over. */
const REMOVAL = { recursive: true, force: true, maxRetries: 5, retryDelay: 200 };

/**
 * The folder into which the user unpacked a release. Each version is complete in a folder of its own below "versions",
 * and the launcher starts the one that the file "current" names:
 *
 *   current    the version to start
 *   previous   there from a switch until the new version has started; then the old one goes
 *   trying     the version that the launcher has started after a switch, and on most systems its process. When that has
 *              ended and the file is still there, the new version did not get through its first start: the launcher goes
 *              back to the previous one and names the new one in `HARBENLOW_FAILED_VERSION`. Another version, which the
 *              user has unpacked over it since, gets a start of its own.
 *   refused    a version that did not start here, so that it is not offered again
 */
export class Installation {
  readonly #root: string;

  constructor(root: string) {
    this.#root = root;
  }

  /** Where a package is kept while it comes in. */
  get packageFile(): string {
    return join(this.#incoming(), 'package.tar.gz');
  }

  prepare(): void {
    this.clean();
    mkdirSync(this.#incoming(), { recursive: true });
  }

  clean(): void {
    rmSync(this.#incoming(), REMOVAL);
  }

  /** Puts the version of a verified package beside the others. */
  async unpack(version: string): Promise<void> {
    await this.#extract();
    const unpacked = join(this.#incoming(), 'Harbenlow', 'versions', version);
    await flushAll(unpacked);
    rmSync(this.#versionFolder(version), REMOVAL);
    await whenReleased(() => rename(unpacked, this.#versionFolder(version)));
    this.clean();
  }

  /** What the tool says has a line for each file that it could not write: too much for a user. */
  async #extract(): Promise<void> {
    try {
      await promisify(execFile)('tar', ['-xzf', basename(this.packageFile)], {
        cwd: this.#incoming(),
        windowsHide: true,
      });
    } catch (error) {
      const { bavail, bsize } = await statfs(this.#incoming());
      const isFull = bavail * bsize < FULL_BELOW_BYTES;
      throw new Refusal(isFull ? 'disk-full' : 'update-packed', {}, { cause: error });
    }
  }

  /** From the next start on the launcher takes this version. */
  switchTo(version: string): void {
    this.#write('previous', this.#read('current') ?? '');
    this.#write('current', version);
  }

  /** Quitting before the new version has started is no failure of that version: it gets another try. */
  endTrial(): void {
    if (!process.exitCode) this.#remove('trying');
  }

  /** This version has started, perhaps in place of one that failed. What else there was is not needed any more. */
  async confirm(version: string, failed = process.env.HARBENLOW_FAILED_VERSION): Promise<void> {
    try {
      const chosen = this.#read('current');
      if (chosen !== version && chosen !== failed) {
        // The user started this one while an earlier run was quitting for an update. The new version's turn will come.
        this.#remove('trying');
        return;
      }
      this.#settleOn(version);
      for (const name of await readdir(join(this.#root, 'versions'))) {
        if (name !== version) await rm(this.#versionFolder(name), REMOVAL);
      }
    } catch (error) {
      logger.warn('[UPDATER] Failed to clean up after an update:', error);
    }
  }

  #settleOn(version: string): void {
    const chosen = this.#read('current');
    if (chosen !== version) {
      logger.warn(`[UPDATER] Version ${chosen} did not start. Staying with ${version}`);
      this.#write('refused', chosen ?? '');
      this.#write('current', version);
    }
    this.#remove('previous');
    this.#remove('trying');
  }

  isRefused(version: string): boolean {
    return this.#read('refused') === version;
  }

  #incoming(): string {
    return join(this.#root, 'incoming');
  }

  #versionFolder(version: string): string {
    return join(this.#root, 'versions', version);
  }

  #read(name: string): string | undefined {
    const path = join(this.#root, name);
    return existsSync(path) ? readFileSync(path, 'utf8').trim() : undefined;
  }

  /** Whoever reads the file sees the old text or the new one. */
  #write(name: string, text: string): void {
    const path = join(this.#root, name);
    writeFileSync(`${path}.tmp`, `${text}\n`, { flush: true });
    renameAtOnce(`${path}.tmp`, path);
  }

  #remove(name: string): void {
    rmSync(join(this.#root, name), { force: true });
  }
}

/** The other versions soon go: until all of this one is on the disk, a power cut would leave none that starts. */
async function flushAll(folder: string): Promise<void> {
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true }))
    if (entry.isFile()) await flush(join(entry.parentPath, entry.name));
}
