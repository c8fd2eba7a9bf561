import { constants, copyFile, mkdir, readdir, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import Database from 'better-sqlite3';
import { Refusal } from '../../../common/refusal';
import { isOwnCopy, removeLeftoversIn } from '../../files/leftovers';
import { listFolder } from '../../files/list-folder';
import { exists, isNotFound } from '../../files/not-found';
import { logger } from '../../logger';

const MOST_TRIES = 5;

export interface BackupFile {
  /** Below the folder that was copied, and below the backup. */
  relativePath: string;
  size: number;
  mtime: string;
}

/**
 * Copies files into a backup and keeps the list of them. A program may remove one meanwhile, which is as if it had never
 * been there. Whatever else keeps a file from being copied fails the backup: changes must not rely on half of one. What
 * an earlier start left behind beside the files goes on the way.
 */
export class BackupCopy {
  readonly list: BackupFile[] = [];
  totalSize = 0;

  /** How many bytes may be copied, and how the log calls the backup that ends there. */
  limit?: { size: number; name: string };

  constructor(
    readonly source: string,
    readonly target: string,
  ) {}

  /** Copies a file, or a folder with all that is in it. Answers whether there is one. */
  async add(path: string): Promise<boolean> {
    const status = await ifThere(stat(join(this.source, path)));
    if (!status) return false;
    if (status.isDirectory()) await this.#addFolder(path);
    else if (!(await this.#addFile(path))) logger.warn(`${this.limit?.name}: size limit reached, skipping ${path}`);
    return true;
  }

  /** The files directly in a folder whose names end in one of these ways. Answers whether there is the folder. */
  async addFiles(folder: string, endings: readonly string[]): Promise<boolean> {
    await removeLeftoversIn(join(this.source, folder));
    const names = await ifThere(readdir(join(this.source, folder)));
    for (const name of names ?? []) {
      if (endings.some((ending) => name.endsWith(ending))) await this.add(`${folder}/${name}`);
    }
    return names !== undefined;
  }

  /** A database can be in use, with its latest changes in files beside it. Its copy holds them. */
  async addDatabase(path: string): Promise<boolean> {
    const source = join(this.source, path);
    const status = await ifThere(stat(source));
    if (!status || !this.#hasRoomFor(status.size)) return this.add(path);
    await mkdir(dirname(join(this.target, path)), { recursive: true });
    if (!(await copyDatabase(source, join(this.target, path)))) return this.add(path);
    this.#note(path, status);
    return true;
  }

  async #addFolder(path: string): Promise<void> {
    await removeLeftoversIn(join(this.source, path));
    const entries = (await ifThere(listFolder(join(this.source, path)))) ?? [];
    await mkdir(join(this.target, path), { recursive: true });
    for (const entry of entries) {
      if (isOwnCopy(entry.name)) continue;
      const entryPath = `${path}/${entry.name}`;
      if (entry.isDirectory()) await this.#addFolder(entryPath);
      else if (entry.isFile() && !(await this.#addFile(entryPath))) {
        logger.warn(`${this.limit?.name}: size limit reached, stopping copy`);
        return;
      }
    }
  }

  /**
   * Answers false when there is no room left for the file. One that its program writes meanwhile is copied again: half of
   * it would be worth nothing.
   */
  async #addFile(path: string, triesLeft = MOST_TRIES): Promise<boolean> {
    const source = join(this.source, path);
    const status = await ifThere(stat(source));
    if (!status) return true;
    if (!this.#hasRoomFor(status.size)) return false;
    const target = join(this.target, path);
    await mkdir(dirname(target), { recursive: true });
    try {
      await copyFile(source, target, constants.COPYFILE_FICLONE);
    } catch (error) {
      if (await exists(source)) throw error;
      return true;
    }
    const now = await ifThere(stat(source));
    if (now && (now.size !== status.size || now.mtimeMs !== status.mtimeMs)) {
      if (triesLeft === 1) throw new Refusal('being-changed', { path: source });
      return this.#addFile(path, triesLeft - 1);
    }
    this.#note(path, status);
    return true;
  }

  #hasRoomFor(size: number): boolean {
    return !this.limit || this.totalSize + size <= this.limit.size;
  }

  #note(relativePath: string, { size, mtime }: { size: number; mtime: Date }): void {
    this.list.push({ relativePath, size, mtime: mtime.toISOString() });
    this.totalSize += size;
  }
}

async function ifThere<Result>(work: Promise<Result>): Promise<Result | undefined> {
  try {
    return await work;
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
}

/** Answers false when the file is no database. */
async function copyDatabase(source: string, target: string): Promise<boolean> {
  const connection = new Database(source, { readonly: true, fileMustExist: true });
  try {
    await connection.backup(target);
    return true;
  } catch (error) {
    if ((error as { code?: string }).code === 'SQLITE_NOTADB') return false;
    throw error;
  } finally {
    connection.close();
  }
}
