import { normalize } from 'node:path';
import type { DataSource } from '../../../database/data-source';
import { logger } from '../../../logger';
import { giveWay } from '../../../long-work';

const TRACKS_AT_ONCE = 5000;
const PATHS_BETWEEN_REPORTS = 1000;
const VOLUME = /^Volumes\/[^/]*\//i;
const GONE_TRACKS = 'SELECT id FROM tracks WHERE isDeleted = 1 UNION SELECT id FROM tracks WHERE isMissing = 1';
/** Letters that can be written in two ways, other separators, and names such as "..". */
const IRREGULAR = /[^ -~]|\\|\/[./]/;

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
    const gone = new Set(db.query<{ id: number }>(GONE_TRACKS).map(({ id }) => id));
    // The index of the paths is enough for this. The rows themselves are long.
    const tracks = db.handle.prepare<[], [number, string]>('SELECT id, filePath FROM tracks').raw().all();
    for (const [index, [id, filePath]] of tracks.entries()) {
      if (!gone.has(id)) matcher.#add(id, keyOf(filePath));
      if (index % TRACKS_AT_ONCE === 0) await giveWay();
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
    const key = keyOf(path);
    const onDrive = key.replace(VOLUME, '');
    return this.#find(key) ?? this.#find(onDrive) ?? this.#names.get(baseName(key));
  }

  /** The track that has this very path. */
  findTrackAt(path: string): number | undefined {
    return this.#tracks.get(keyOf(path));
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

/** As for `fileKey`, in less time: there are many of them. */
function keyOf(path: string): string {
  const normalized = normalizePath(path);
  return process.platform === 'linux' ? normalized : normalized.toLowerCase();
}

/** With "/" between the names, and with accents in one form: file systems give names back in another than programs. */
export function normalizePath(path: string): string {
  const normalized = IRREGULAR.test(path) ? normalizeIrregular(path) : path;
  return normalized.startsWith('/') ? normalized.slice(1) : normalized;
}

function normalizeIrregular(path: string): string {
  return normalize(path.replaceAll('\\', '/')).replaceAll('\\', '/').normalize();
}

function baseName(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1).toLowerCase();
}
