import type { Volume } from '../../database/tables/library';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { logger } from '../../logger';
import { type DetectedVolume, detectVolumes } from './mounted-volumes';
import type { VolumeRepository } from './volume-repository';

export interface VolumeListeners {
  online(volume: DetectedVolume): void;
  offline(volume: DetectedVolume): void;
}

const INTERVAL = process.platform === 'darwin' ? 3000 : 5000;

/** Follows the drives as they come and go, and keeps the library's record of them. */
export class VolumeDetectionService {
  #known: DetectedVolume[] | undefined;
  #listeners: VolumeListeners | undefined;
  #timer: NodeJS.Timeout | undefined;
  #check: Promise<void> | undefined;

  constructor(
    private readonly volumes: VolumeRepository,
    private readonly detect: () => Promise<DetectedVolume[] | undefined> = detectVolumes,
  ) {}

  /** Asking again and again costs little, and no system tells of every mount in another way. */
  async startWatching(listeners: VolumeListeners): Promise<void> {
    this.stopWatching();
    logger.info(`Starting volume detection polling (interval: ${INTERVAL}ms)`);
    this.#listeners = listeners;
    this.#timer = setInterval(() => this.checkVolumesNow(), INTERVAL);
    await this.checkVolumesNow();
  }

  stopWatching(): void {
    if (this.#timer) logger.info('Stopping volume detection polling');
    clearInterval(this.#timer);
    this.#timer = undefined;
    this.#listeners = undefined;
  }

  /** Whoever asks while a check runs gets the outcome of that one. */
  checkVolumesNow(): Promise<void> {
    this.#check ??= this.#compare().finally(() => {
      this.#check = undefined;
    });
    return this.#check;
  }

  /** The volume that holds a path now. */
  async findVolumeOf(path: string): Promise<Volume | undefined> {
    await this.checkVolumesNow();
    return this.volumes.findVolumeOf(path);
  }

  async #compare(): Promise<void> {
    const current = await this.detect();
    if (!current) return;
    const previous = this.#known;
    this.#known = current;
    if (!previous) {
      this.#adopt(current);
      return;
    }
    for (const volume of without(current, previous)) {
      report('Volume came online', 'mount', volume);
      this.volumes.createOrUpdateVolume(volume);
      this.#listeners?.online(volume);
    }
    for (const volume of without(previous, current)) {
      report('Volume went offline', 'unmount', volume);
      this.volumes.markVolumeOffline(volume.mountPath);
      this.#listeners?.offline(volume);
    }
  }

  /** The first look of a start: what is there now is no news. */
  #adopt(current: DetectedVolume[]): void {
    addBreadcrumb('volume', 'initial-detect', { count: current.length });
    for (const volume of current) this.volumes.createOrUpdateVolume(volume);
    const stored = this.volumes.getAllVolumes().filter(({ isOnline }) => isOnline);
    for (const { volumeName, mountPath } of without(stored, current)) {
      logger.info(`Marking volume offline (not detected): ${volumeName} (${mountPath})`);
      this.volumes.markVolumeOffline(mountPath);
    }
  }
}

function without<Volume extends { mountPath: string }>(volumes: Volume[], others: { mountPath: string }[]): Volume[] {
  const paths = new Set(others.map(({ mountPath }) => mountPath));
  return volumes.filter(({ mountPath }) => !paths.has(mountPath));
}

function report(line: string, event: string, { volumeName, mountPath }: DetectedVolume): void {
  logger.info(`${line}: ${volumeName} (${mountPath})`);
  addBreadcrumb('volume', event, { volumeName, mountPath });
}
