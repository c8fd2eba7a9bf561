import { basename, join } from 'node:path';
import type { SeratoVolumeInfo } from '../detection/serato-volumes';
import { seratoSubcratesPath } from '../serato/serato-folders';
import { SeratoPaths } from '../serato/serato-paths';
import type { SystemPlaces } from '../system-places';
import { seratoVolumeFinder } from '../tracks-by-volume';
import { extractVolumePath } from './crate-repository';

/**
 * Tells in which file a Serato crate lists a track. The library of a drive lists nothing that lies elsewhere, so one crate
 * can have a file on each drive.
 */
export class SeratoCratePlaces {
  readonly #volumeOf: (filePath: string) => string | undefined;
  readonly #places: SystemPlaces;

  constructor(volumes: readonly SeratoVolumeInfo[], places: SystemPlaces) {
    this.#volumeOf = seratoVolumeFinder(volumes);
    this.#places = places;
  }

  /** The folder of the library for a track of a crate that lies in another one. None when its drive has none. */
  volumeFor(trackPath: string, crateVolume: string): string | undefined {
    const own = this.#volumeOf(trackPath);
    const isExternal = [own, crateVolume].some(
      (volume) => volume !== undefined && new SeratoPaths(volume, this.#places).isExternalVolume(),
    );
    return own === undefined || isExternal ? own : crateVolume;
  }

  /** The file of the same crate for a track. It need not exist. */
  fileFor(trackPath: string, crateFile: string): string | undefined {
    const crateVolume = extractVolumePath(crateFile);
    const volume = this.volumeFor(trackPath, crateVolume);
    if (volume === undefined || volume === crateVolume) return volume && crateFile;
    return join(seratoSubcratesPath(volume), basename(crateFile));
  }
}
