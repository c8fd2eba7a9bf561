import { posix, sep, win32 } from 'node:path';
import { giveWay } from '../../concurrency';
import type { DataSource } from '../../database/data-source';
import { logger } from '../../logger';

const TRACKS_AT_ONCE = 5000;
const PATHS_BETWEEN_REPORTS = 1000;
const VOLUME = /^Volumes\/[^/]*\//;

/**
 * Finds the library track of a path as a DJ program has it: the file itself, the same place on another drive, or the
 * only file of that name. Deleted and missing tracks take no part.
 */
export class DjTrackMatcher {
  /** By path, here and below without the slash in front, which not every program writes. */
  readonly #tracks = new Map<string, number>();
  /** By their place on their drive. */
  readonly #onDrives = new Map<string, number>();
  /** None where several tracks have one name. */
  readonly #names = new Map<string, number | undefined>();

  private constructor() {}

  static async load(db: DataSource): Promise<DjTrackMatcher> {
    const matcher = new DjTrackMatcher();
    let count = 0;
    const tracks = db.handle
      .prepare<[], [number, string]>('SELECT id, filePath FROM tracks WHERE isDeleted = 0 AND isMissing = 0')
      .raw()
      .all();
    for (const [id, filePath] of tracks) {
      matcher.#add(id, normalizePath(filePath));
      if (++count % TRACKS_AT_ONCE === 0) await giveWay();
    }
    return matcher;
  }

  #add(id: number, path: string): void {
    this.#tracks.set(path, id);
    const onDrive = path.replace(VOLUME, '');
    if (onDrive !== path && !this.#onDrives.has(onDrive)) this.#onDrives.set(onDrive, id);
    const name = baseName(path);
    this.#names.set(name, this.#names.has(name) ? undefined : id);
  }

  findMatchingTrack(path: string): number | undefined {
    const normalized = normalizePath(path);
    const onDrive = normalized.replace(VOLUME, '');
    return (
      this.#find(normalized) ??
      (onDrive === normalized ? undefined : this.#find(onDrive)) ??
      this.#names.get(baseName(normalized))
    );
  }

  /** Whether a path is that of a library track, and not only like it. */
  isTrack(path: string): boolean {
    return this.#tracks.has(normalizePath(path));
  }

  /** The tracks by the paths as they were given, without those that the library does not have. */
  async findMatchingTracks(
    paths: readonly string[],
    onProgress?: (done: number, total: number) => void,
    find = (path: string) => this.findMatchingTrack(path),
  ): Promise<Map<string, number>> {
    const matches = new Map<string, number>();
    for (const [index, path] of paths.entries()) {
      const id = find(path);
      if (id !== undefined) matches.set(path, id);
      const done = index + 1;
      if (done % PATHS_BETWEEN_REPORTS === 0 || done === paths.length) onProgress?.(done, paths.length);
      if (done % TRACKS_AT_ONCE === 0) await giveWay();
    }
    logger.debug(`Matched ${matches.size}/${paths.length} tracks from DJ paths`);
    return matches;
  }

  #find(path: string): number | undefined {
    return this.#tracks.get(path) ?? this.#onDrives.get(path);
  }
}

/** With "/" between the names, and with accents in one form: file systems give names back in another than programs. */
export function normalizePath(path: string): string {
  const normalize = sep === '\\' ? win32.normalize : posix.normalize;
  const clean = normalize(path.replaceAll('\\', '/')).replaceAll('\\', '/').normalize();
  return clean.startsWith('/') ? clean.slice(1) : clean;
}

function baseName(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1).toLowerCase();
}
