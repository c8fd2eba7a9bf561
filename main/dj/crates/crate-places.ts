import { basename, join } from 'node:path';
import type { SeratoVolumeInfo } from '../detection/serato-volumes';
import { seratoSubcratesPath } from '../serato/serato-folders';
import { seratoVolumeFinder } from '../tracks-by-volume';
import { extractVolumePath } from './crate-repository';

/**
 * Tells in which file a Serato crate lists a track. The library of a drive lists nothing that lies elsewhere, so one crate
 * can have a file on each drive.
 */
export class SeratoCratePlaces {
  readonly #volumeOf: (filePath: string) => string | undefined;
  readonly #driveOf: Map<string, string>;

  constructor(volumes: readonly SeratoVolumeInfo[]) {
    this.#volumeOf = seratoVolumeFinder(volumes);
    this.#driveOf = new Map(volumes.map(({ seratoDir, volumeRoot }) => [seratoDir, volumeRoot]));
  }

  /** All files in which the same crate can list a track, those that are there or not: that of its own library comes first. */
  filesFor(trackPath: string, crateFile: string): string[] {
    const own = this.#volumeOf(trackPath);
    if (own === undefined) return [];
    const beside = [...this.#driveOf.keys()].filter((folder) => this.#driveOf.get(folder) === this.#driveOf.get(own));
    return [...new Set([own, ...beside])].map((folder) => join(seratoSubcratesPath(folder), basename(crateFile)));
  }

  /** The file of the same crate for a track. It need not exist. None when there is no Serato library on the track's drive. */
  fileFor(trackPath: string, crateFile: string): string | undefined {
    const crateVolume = extractVolumePath(crateFile);
    const own = this.#volumeOf(trackPath);
    if (own === undefined) return undefined;
    // Several libraries on one drive can all list its tracks.
    if (this.#driveOf.get(own) === this.#driveOf.get(crateVolume)) return crateFile;
    return join(seratoSubcratesPath(own), basename(crateFile));
  }
}
