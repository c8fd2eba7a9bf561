import { createHash } from 'node:crypto';
import { readFileSync, statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isLibraryFile } from '../../main/library/tracks/file-types';

/** Every song that ever went in, by its bytes, wherever on the disk it lies now. */
export class Songs {
  /** By hash, the path at which the song was last seen. */
  private readonly known = new Map<string, string>();
  private readonly hashes = new Map<string, string>();

  constructor(private readonly home: string) {}

  add(path: string): void {
    this.known.set(this.hashOf(path), path);
  }

  /** The user has given up the file at this path. */
  giveUp(path: string): void {
    this.known.delete(this.hashOf(path));
  }

  get count(): number {
    return this.known.size;
  }

  /** The songs that are nowhere on the disk any more, by their last path. */
  async missing(): Promise<string[]> {
    const there = new Set<string>();
    for (const path of await filesBelow(join(this.home, 'Music'))) {
      const hash = this.hashOf(path);
      there.add(hash);
      if (this.known.has(hash)) this.known.set(hash, path);
    }
    return [...this.known].flatMap(([hash, path]) => (there.has(hash) ? [] : [path]));
  }

  /** Reads a file only when it is new or has changed. */
  private hashOf(path: string): string {
    const { ino, size, mtimeMs } = statSync(path);
    const version = `${ino} ${size} ${mtimeMs}`;
    const hash = this.hashes.get(version) ?? createHash('sha256').update(readFileSync(path)).digest('hex');
    this.hashes.set(version, hash);
    return hash;
  }
}

export async function filesBelow(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => entry.isFile() && isLibraryFile(entry.name))
    .map(({ parentPath, name }) => join(parentPath, name));
}
