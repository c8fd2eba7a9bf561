import { statfs } from 'node:fs/promises';
import type { Volume } from '../../database/tables/library';
import { askDrive, followLinks } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { type DetectedVolume, detectVolumes, driveIdOf } from './mounted-volumes';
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

  /** Another drive may be mounted in the place of the one that is meant: the id of its file system tells. */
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
    if (known && !this.#isMounted(known, mounted)) return true;
    const holder = innermost(mounted, place);
    if (fileSystemId && holder?.fileSystemId !== fileSystemId) return true;
    return holder !== undefined && !(await answers(holder.mountPath));
  }

  /**
   * Whether another drive is mounted where the library's own has its place, or none at all. To be asked before a file
   * that stands at its path is written. Takes no time for files that are on the user's own drive.
   */
  async isReplaced(path: string): Promise<boolean> {
    const known = this.#volumes.findVolumeOf(await followLinks(path));
    return known !== undefined && driveIdOf(known) !== undefined && !this.#isMounted(known, await this.#look());
  }

  #isMounted(known: Volume, mounted: DetectedVolume[]): boolean {
    const there = mounted.find(({ mountPath }) => mountPath === known.mountPath);
    return there !== undefined && !this.#volumes.isOtherDrive(known, there);
  }

  /**
   * The drive that held a path when somebody last looked for a file, or when the drive was last there. Another one that is
   * in its place by now does not count: a song that is deleted meanwhile would be taken from that.
   */
  async findHolder(path: string): Promise<HoldingDrive | undefined> {
    const mounted = this.#mounted ?? (await this.#look());
    const place = await followLinks(path);
    const known = this.#volumes.findVolumeOf(place);
    if (!known) return innermost(mounted, place);
    const own = mounted.filter((drive) => !this.#volumes.isOtherDrive(known, drive));
    return innermost<HoldingDrive>([...own, known], place);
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
