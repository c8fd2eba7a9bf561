import { statfs } from 'node:fs/promises';
import type { Volume } from '../../database/tables/library';
import { askDrive, followLinks } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { type DetectedVolume, detectVolumes } from './mounted-volumes';
import { innermost, type VolumeRepository } from './volume-repository';

/** "gone": the file's drive is there and holds nothing at the path. "away": that drive is not there to tell. */
export type Whereabouts = 'there' | 'gone' | 'away';

type HoldingDrive = Pick<Volume, 'mountPath' | 'volumeType'> & { fileSystemId?: string | null };

/**
 * Where the user's files are at this very moment: what was true some seconds ago decides over no file. Fails when it
 * cannot be found out.
 */
export class Drives {
  readonly #volumes: VolumeRepository;
  readonly #detect: () => Promise<DetectedVolume[]>;
  #mounted: DetectedVolume[] | undefined;

  constructor(volumes: VolumeRepository, detect: () => Promise<DetectedVolume[]> = detectVolumes) {
    this.#volumes = volumes;
    this.#detect = detect;
  }

  /** Of the drive that is meant, the id of its file system, when it is known: another one may be mounted in its place. */
  async find(path: string, fileSystemId?: string | null): Promise<Whereabouts> {
    const stands = () => askDrive(path, () => exists(path));
    try {
      const isThere = await stands();
      if (await this.isAway(path, fileSystemId)) return 'away';
      // The drive can have returned between the first look and the second.
      return isThere || (await stands()) ? 'there' : 'gone';
    } catch (error) {
      if (await this.isAway(path, fileSystemId)) return 'away';
      throw error;
    }
  }

  async isAway(path: string, fileSystemId?: string | null): Promise<boolean> {
    const mounted = await this.#look();
    const place = await followLinks(path);
    const known = this.#volumes.findVolumeOf(place);
    if (known && !mounted.some(({ mountPath }) => mountPath === known.mountPath)) return true;
    const holder = innermost(mounted, place);
    if (fileSystemId && holder?.fileSystemId !== fileSystemId) return true;
    return holder !== undefined && !(await answers(holder.mountPath));
  }

  /** The drive that held a path when somebody last looked for a file, or when the drive was last there. */
  async findHolder(path: string): Promise<HoldingDrive | undefined> {
    const mounted: HoldingDrive[] = this.#mounted ?? (await this.#look());
    const place = await followLinks(path);
    const known = this.#volumes.findVolumeOf(place);
    return innermost(known ? [...mounted, known] : mounted, place);
  }

  async #look(): Promise<DetectedVolume[]> {
    this.#mounted = await this.#detect();
    return this.#mounted;
  }
}

function answers(mountPath: string): Promise<boolean> {
  return askDrive(mountPath, () => statfs(mountPath)).then(
    () => true,
    () => false,
  );
}
