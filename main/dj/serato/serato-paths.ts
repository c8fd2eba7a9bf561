import { type SystemPlaces, systemPlaces } from '../system-places';

const withSlashes = (path: string) => path.replaceAll('\\', '/');

/** A path without what stands for the root of a disk. */
export function normalizeSeratoPath(path: string): string {
  return withSlashes(path).replace(/^(?:\/|[a-z]:\/)/i, '');
}

/** The same for two spellings of one path: systems differ in how they compose the accents of a file's name. */
export function pathKey(path: string): string {
  return withSlashes(path).normalize();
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
  crateKeys(path: string): string[] {
    const forms = [this.toSeratoPath(path), normalizeSeratoPath(this.#belowVolume(path))];
    return [...new Set(forms.map(pathKey))];
  }

  /** As "database V2" holds it. */
  toDatabasePath(path: string): string {
    const isSeratoSystem = ['darwin', 'win32'].includes(this.#places.platform);
    return isSeratoSystem ? this.toSeratoPath(path) : normalizeSeratoPath(this.#belowVolume(path));
  }

  /** Keys of all forms in which "database V2" may hold a track: that of today first, then those of older versions. */
  databaseKeys(path: string): string[] {
    const inVolume = this.#belowVolume(path);
    const forms = [this.toDatabasePath(path), path, `/${inVolume}`, inVolume, this.toSeratoPath(path)];
    return [...new Set(forms.map(pathKey))];
  }

  /** Where the track of a stored path may be: in this library's folder, or anywhere on the system's disk. */
  toAbsolutePaths(storedPath: string): string[] {
    const { path, home } = this.#places;
    return [this.#volume, path.parse(home).root].map((folder) => path.join(folder || path.sep, storedPath));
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
