import { dirname } from 'node:path';
import type { DjCrateMembership, DjProgramSlug } from '../../../common/dj';
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { isWithin } from '../../files/paths';
import { inTurn } from '../../files/turns';
import { localDate } from '../../local-time';
import { logger } from '../../logger';
import type { DjBackupResult } from './backup-service';
import { DjayProBackupService } from './djay-pro-backup-service';
import { SeratoBackupService } from './serato-backup-service';
import { VirtualDJBackupService } from './virtualdj-backup-service';

interface DjDailyBackupResult extends Partial<Failure> {
  /** Whether this call made one. */
  created: boolean;
  backupId?: string;
}

interface BackupServices {
  serato: Pick<SeratoBackupService, 'createBackup' | 'createSqliteBackup'>;
  virtualdj: Pick<VirtualDJBackupService, 'createBackup'>;
  djay: Pick<DjayProBackupService, 'createBackup'>;
}

type EditedCrate = Pick<DjCrateMembership, 'djAppSlug' | 'volumePath' | 'sourceFilePath'>;

/**
 * Sees to it that the first change of a day to a DJ program's folder begins with a backup of it, and that the others of
 * that day need none. What was backed up is remembered as long as the application runs.
 */
export class DjBackupCoordinator {
  static #instance: DjBackupCoordinator | undefined;

  readonly #services: BackupServices;
  #day = today();
  /** The folders of each program that have their backup of the day. */
  #done = new Map<string, Set<string>>();

  constructor(services: Partial<BackupServices> = {}) {
    this.#services = {
      serato: services.serato ?? new SeratoBackupService(),
      virtualdj: services.virtualdj ?? new VirtualDJBackupService(),
      djay: services.djay ?? new DjayProBackupService(),
    };
  }

  static getInstance(): DjBackupCoordinator {
    DjBackupCoordinator.#instance ??= new DjBackupCoordinator();
    return DjBackupCoordinator.#instance;
  }

  /** Before crates and playlists are changed. Rejects when a backup fails: then none of them may be. */
  async ensureDailyBackup(crates: readonly EditedCrate[]): Promise<void> {
    // Crates without a file cannot be changed.
    const edited = crates.filter(({ sourceFilePath }) => sourceFilePath);
    const inProgram = (slug: DjProgramSlug) => edited.filter(({ djAppSlug }) => djAppSlug === slug);
    for (const volume of new Set(inProgram('serato').map(({ volumePath }) => volumePath)))
      await this.#backUpOrFail('serato', 'Serato', volume, 'crate');
    for (const folder of new Set(inProgram('virtualdj').map((crate) => extractVirtualDJBasePath(crate.sourceFilePath))))
      await this.#backUpOrFail('virtualdj', 'VirtualDJ', folder, 'playlist');
  }

  async #backUpOrFail(slug: 'serato' | 'virtualdj', program: string, folder: string, edited: string): Promise<void> {
    const reason = `Daily backup before ${edited} modifications (${today()})`;
    const backup = await this.#backUp(slug, folder, () => this.#services[slug].createBackup(folder, reason));
    if (!backup) return;
    if (backup.success) {
      logger.info(`Created daily ${program} backup for ${folder}: ${backup.filesCopied} files`);
      return;
    }
    logger.error(`Failed to create ${program} backup for ${folder}: ${backup.error}`);
    throw new Refusal('no-program-backup', { program, reason: backup });
  }

  /** Before one program's files are changed. The path is Serato's drive, VirtualDJ's folder or djay Pro's database. */
  async ensureDailyBackupForApp(
    slug: string,
    path: string,
    reason: string,
    volumePath?: string,
  ): Promise<DjDailyBackupResult> {
    if (!Object.hasOwn(this.#services, slug))
      return { created: false, ...failureOf(new Refusal('unknown-program', { program: slug })) };
    const service = this.#services[slug as DjProgramSlug];
    return this.#ensure(slug, volumePath ?? path, slug, () => service.createBackup(path, reason));
  }

  /** Before "master.sqlite", the library of newer Serato versions, is changed. */
  async ensureDailySeratoSqliteBackup(path: string, reason: string): Promise<DjDailyBackupResult> {
    return this.#ensure('serato-sqlite', path, 'Serato SQLite', () =>
      this.#services.serato.createSqliteBackup(path, reason),
    );
  }

  async #ensure(key: string, place: string, name: string, create: () => Promise<DjBackupResult>) {
    const backup = await this.#backUp(key, place, create);
    if (!backup) {
      logger.info(`[DjBackupCoordinator] ${name} already backed up today, skipping`);
      return { created: false };
    }
    if (!backup.success) {
      logger.error(`[DjBackupCoordinator] Failed to create ${name} backup: ${backup.error}`);
      return { created: false, ...failureOf(backup) };
    }
    logger.info(`[DjBackupCoordinator] Created daily ${name} backup: ${backup.backupId}`);
    return { created: true, backupId: backup.backupId };
  }

  /** Answers none when there is one of today. Who asks while it is being made waits for it. */
  async #backUp(program: string, place: string, create: () => Promise<DjBackupResult>) {
    return inTurn(`${program} backup of ${place}`, async () => {
      if (this.#placesOf(program).has(place)) return undefined;
      const backup = await create();
      if (backup.success) this.#placesOf(program).add(place);
      return backup;
    });
  }

  #placesOf(program: string): Set<string> {
    if (this.#day !== today()) {
      logger.info('[DjBackupCoordinator] New day detected, resetting backup state');
      this.resetState();
    }
    const places = this.#done.get(program) ?? new Set();
    this.#done.set(program, places);
    return places;
  }

  /** A drive has come. It can be another one than was backed up at the same place. */
  forgetDrive(mountPath: string): void {
    for (const places of this.#done.values())
      for (const place of places) if (isWithin(mountPath, place)) places.delete(place);
  }

  resetState(): void {
    this.#day = today();
    this.#done.clear();
  }
}

const today = () => localDate(new Date());

/** The VirtualDJ folder that a playlist file belongs to. */
export function extractVirtualDJBasePath(playlistFile: string): string {
  const [, folder] = /^((?:.*?[\\/])?\.?VirtualDJ)[\\/](?:MyLists|Playlists)[\\/]/.exec(playlistFile) ?? [];
  return folder ?? dirname(dirname(playlistFile));
}
