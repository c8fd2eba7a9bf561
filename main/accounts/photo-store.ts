import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const PHOTO_PATH = /^photos\/([\w-]+)\/([\w-]+)\.webp$/;

/** The users' pictures, each in its owner's folder and known by its path below it. */
export class PhotoStore {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  async add(uid: string, photo: Uint8Array): Promise<string> {
    const path = `photos/${uid}/${randomUUID()}.webp`;
    await mkdir(join(this.#folder, 'photos', uid), { recursive: true, mode: 0o700 });
    await writeFile(join(this.#folder, path), photo, { mode: 0o600 });
    return path;
  }

  async read(path: string): Promise<Buffer | undefined> {
    if (!PHOTO_PATH.test(path)) return undefined;
    return readFile(join(this.#folder, path)).catch(() => undefined);
  }

  /** False when the picture is not this user's. */
  async remove(uid: string, path: string): Promise<boolean> {
    if (PHOTO_PATH.exec(path)?.[1] !== uid) return false;
    await rm(join(this.#folder, path), { force: true });
    return true;
  }
}
