import type { Volume } from '../../database/tables/library';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { isSilent, onSilence } from '../../files/drive-calls';
import { isWithin } from '../../files/paths';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { type DetectedVolume, detectVolumes } from './mounted-volumes';
import { innermost, type VolumeRepository } from './volume-repository';

interface VolumeListeners {
  online(volume: DetectedVolume): void;
  offline(volume: DetectedVolume): void;
}

const POLL_INTERVAL_MS = process.platform === 'darwin' ? 3000 : 5000;

/** Follows the drives as they come and go, and keeps the library's record of them. */
export class VolumeDetectionService {
  readonly #volumes: VolumeRepository;
  readonly #detect: () => Promise<DetectedVolume[]>;
  #mounted: DetectedVolume[] = [];
  /** The mounted drives that answer. */
  #present: DetectedVolume[] | undefined;
  #listeners: VolumeListeners | undefined;
  #timer: NodeJS.Timeout | undefined;
  #check: Promise<void> | undefined;
  /** Follows the one that runs, for all who ask meanwhile. */
  #nextCheck: Promise<void> | undefined;

  constructor(volumes: VolumeRepository, detect: () => Promise<DetectedVolume[]> = detectVolumes) {
    this.#volumes = volumes;
    this.#detect = detect;
    // The next look would come too late: a scan would go on with the files of this drive.
    onSilence(() => inBackground('noting a drive that does not answer', () => this.#present && this.#update()));
  }

  /** Asking again and again costs little, and no system tells of every mount in another way. */
  startWatching(listeners: VolumeListeners): void {
    this.stopWatching();
    logger.info(`Starting volume detection polling (interval: ${POLL_INTERVAL_MS}ms)`);
    const look = () => inBackground('detecting volumes', () => this.#check ?? this.checkVolumesNow());
    this.#listeners = listeners;
    this.#timer = setInterval(look, POLL_INTERVAL_MS);
    look();
  }

  stopWatching(): void {
    if (this.#timer) logger.info('Stopping volume detection polling');
    clearInterval(this.#timer);
    this.#timer = undefined;
    this.#listeners = undefined;
  }

  /** For when the library was emptied, and its record of the drives with it: the next check stores them anew. */
  forgetDrives(): void {
    this.#present = undefined;
  }

  /** A check that already runs can have looked before the drive came for which somebody asks: another one follows. */
  checkVolumesNow(): Promise<void> {
    if (!this.#check) {
      this.#check = this.#compare().finally(() => {
        this.#check = undefined;
      });
      return this.#check;
    }
    const checkAnew = () => {
      this.#nextCheck = undefined;
      return this.checkVolumesNow();
    };
    this.#nextCheck ??= this.#check.then(checkAnew, checkAnew);
    return this.#nextCheck;
  }

  /**
   * The volume that holds a folder which the user adds. A drive that is stored for the folder's path but is not mounted
   * is forgotten: an ordinary folder has taken its place. One that has taken the place of another drive comes into the
   * library.
   */
  async findVolumeOf(path: string): Promise<Volume | undefined> {
    await this.checkVolumesNow();
    const holder = innermost(this.#mounted, path);
    if (holder && !this.#volumes.findMounted(holder)) {
      this.#volumes.takePlace(holder, path, this.#mounted);
      this.#listeners?.online(holder);
    } else if (holder) {
      // What is stored for its place can still be a drive without folders, which would take this one along when it comes.
      this.#volumes.createOrUpdateVolume(holder, this.#mounted);
    }
    const replaced = without(this.#volumes.getAllVolumes(), this.#mounted).filter(({ mountPath }) =>
      isWithin(mountPath, path),
    );
    for (const { volumeName, mountPath } of replaced) logger.info(`Forgetting volume: ${volumeName} (${mountPath})`);
    if (replaced.length > 0) this.#volumes.forgetVolumes(replaced.map(({ id }) => id));
    return this.#volumes.findVolumeOf(path);
  }

  async #compare(): Promise<void> {
    this.#mounted = await this.#detect();
    this.#update();
  }

  #update(): void {
    const previous = this.#present;
    const present = this.#mounted.filter(({ mountPath }) => !isSilent(mountPath));
    if (previous) this.#report(previous, present);
    else this.#adopt(present);
    // What could not be stored is found again by the next look.
    this.#present = present;
  }

  #report(previous: DetectedVolume[], present: DetectedVolume[]): void {
    // In this order: one drive can have taken the place of another.
    for (const volume of without(previous, present)) {
      note('Volume went offline', 'unmount', volume);
      if (!this.#volumes.findMounted(volume)) continue;
      this.#volumes.markVolumeOffline(volume.mountPath);
      this.#listeners?.offline(volume);
    }
    for (const volume of without(present, previous)) {
      note('Volume came online', 'mount', volume);
      if (this.#volumes.createOrUpdateVolume(volume, present)) this.#listeners?.online(volume);
      else logger.info(`${volume.mountPath} is the place of another drive with library folders`);
    }
    this.#correct(present.filter((volume) => volume.fileSystemId && previous.some((old) => isUntold(old, volume))));
  }

  /** Drives that a busy system could not name at first were taken for those that have their places. */
  #correct(told: DetectedVolume[]): void {
    for (const volume of told) {
      const taken = this.#volumes.findVolumeByMountPath(volume.mountPath);
      const own = this.#volumes.createOrUpdateVolume(volume, this.#mounted);
      if (own && own.id !== taken?.id) this.#listeners?.online(volume);
      else if (!own) this.#listeners?.offline(volume);
    }
  }

  /** The first look of a start: what is there now is no news. */
  #adopt(present: DetectedVolume[]): void {
    addBreadcrumb('volume', 'initial-detect', { count: present.length });
    for (const volume of present) this.#volumes.createOrUpdateVolume(volume, present);
    const paths = new Set(present.map(({ mountPath }) => mountPath));
    for (const { volumeName, mountPath, isOnline } of this.#volumes.getAllVolumes()) {
      if (!isOnline || paths.has(mountPath)) continue;
      logger.info(`Marking volume offline (not detected): ${volumeName} (${mountPath})`);
      this.#volumes.markVolumeOffline(mountPath);
    }
  }
}

type Mounted = Pick<DetectedVolume, 'mountPath' | 'fileSystemId'>;

function without<Volume extends Mounted>(volumes: Volume[], others: Mounted[]): Volume[] {
  return volumes.filter((volume) => !others.some((other) => isSame(volume, other)));
}

/** Two drives at one path are told apart where both are known. */
function isSame(one: Mounted, other: Mounted): boolean {
  const areTold = one.fileSystemId !== undefined && other.fileSystemId !== undefined;
  return one.mountPath === other.mountPath && (!areTold || one.fileSystemId === other.fileSystemId);
}

const isUntold = (old: Mounted, { mountPath }: Mounted) => old.mountPath === mountPath && !old.fileSystemId;

function note(line: string, event: string, { volumeName, mountPath }: DetectedVolume): void {
  logger.info(`${line}: ${volumeName} (${mountPath})`);
  addBreadcrumb('volume', event, { volumeName, mountPath });
}
