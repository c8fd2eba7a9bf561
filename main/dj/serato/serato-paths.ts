import { exists } from '../../files/not-found';
import { fileKey } from '../../files/paths';
import { type SystemPlaces, systemPlaces } from '../system-places';

const withSlashes = (path: string) => path.replaceAll('\\', '/');

/** A path without what stands for the root of a disk. */
export function normalizeSeratoPath(path: string): string {
  return withSlashes(path).replace(/^(?:\/|[a-z]:\/)/i, '');
}

/** The same for all spellings of one path. */
export function pathKey(path: string): string {
  return fileKey(withSlashes(path));
}

/**
 * How the Serato library in one folder writes the paths of its tracks: from the root of an external drive, else from
 * the root of the system's disk, with "/" between the names and none in front.
 */
export class SeratoPaths {
  readonly #volume: string;
  readonly #places: SystemPlaces;

  constructor(volumePath: string, places = systemPlaces()) {
    this.#volume = withSlashes(volumePath).replace(/\/$/, '');
    this.#places = places;
  }

  isExternalVolume(): boolean {
    const { platform, home, mountFolder } = this.#places;
    if (platform === 'win32') return driveOf(this.#volume) !== driveOf(home);
    return platform === 'darwin' && this.#volume.startsWith(`${mountFolder}/`);
  }

  /** As a crate holds it, from an absolute path or from one that is in that form already. */
  toSeratoPath(path: string): string {
    const full = withSlashes(path);
    const inVolume = this.isExternalVolume()
      ? (below(this.#volume, full) ?? below(normalizeSeratoPath(this.#volume), full))
      : undefined;
    return inVolume ?? normalizeSeratoPath(full);
  }

  /** Keys of both forms in which a crate may hold a track: that of today, and from this library's folder. */
  async crateKeys(path: string): Promise<string[]> {
    if (this.#isOnOtherDrive(path)) return [];
    const forms = [this.toSeratoPath(path), ...(await this.#fromFolder(path))];
    return [...new Set(forms.map(pathKey))];
  }

  /** As "database V2" holds it. */
  toDatabasePath(path: string): string {
    return this.#isSeratoSystem() ? this.toSeratoPath(path) : normalizeSeratoPath(this.#belowVolume(path));
  }

  /** Keys of all forms in which "database V2" may hold a track: that of today first, then those of older versions. */
  async databaseKeys(path: string): Promise<string[]> {
    if (this.#isOnOtherDrive(path)) return [];
    const fromFolder = await this.#fromFolder(path);
    const forms = [
      this.toDatabasePath(path),
      path,
      `/${this.#belowVolume(path)}`,
      ...fromFolder,
      this.toSeratoPath(path),
    ];
    return [...new Set(forms.map(pathKey))];
  }

  /** Where the track of a stored path may be, in this library's folder or on the system's disk: what Serato means first. */
  toAbsolutePaths(storedPath: string): string[] {
    const { path } = this.#places;
    const places = [path.join(this.#volume || path.sep, storedPath), this.#onSystemDisk(storedPath)];
    return this.#beginsAtRoot() ? places.reverse() : places;
  }

  #onSystemDisk(storedPath: string): string {
    const { path, home } = this.#places;
    return path.join(path.parse(home).root, storedPath);
  }

  #isSeratoSystem(): boolean {
    return ['darwin', 'win32'].includes(this.#places.platform);
  }

  /** Whether Serato writes the paths of this library from the root of the system's disk. */
  #beginsAtRoot(): boolean {
    return this.#isSeratoSystem() && !this.isExternalVolume();
  }

  /** On Windows, each library knows its own drive alone: without their letters, the paths of two drives can be one. */
  #isOnOtherDrive(path: string): boolean {
    return this.#places.platform === 'win32' && /^[a-z]:/i.test(path) && driveOf(path) !== driveOf(this.#volume);
  }

  /**
   * From this library's folder, as older versions wrote it. None when Serato means another file by that: a copy of
   * "C:\\DJ" can lie in the Music folder.
   */
  async #fromFolder(path: string): Promise<string[]> {
    const stored = normalizeSeratoPath(this.#belowVolume(path));
    const isUnclear = this.#beginsAtRoot() && pathKey(stored) !== pathKey(this.toSeratoPath(path));
    return isUnclear && (await exists(this.#onSystemDisk(stored)).catch(() => true)) ? [] : [stored];
  }

  #belowVolume(path: string): string {
    const full = withSlashes(path);
    return below(this.#volume, full) ?? full.replace(/^\//, '');
  }
}

function driveOf(path: string): string {
  return path.slice(0, 2).toUpperCase();
}

/** What follows a folder in a path, or nothing for a path elsewhere. */
function below(folder: string, path: string): string | undefined {
  const names = path.split('/');
  const start = names.splice(0, folder.split('/').length).join('/');
  return names.length > 0 && pathKey(start) === pathKey(folder) ? names.join('/') : undefined;
}
