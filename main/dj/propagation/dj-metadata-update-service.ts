/*
 * Tells which installed DJ programs list an audio file and which programs are running, and has
 * libraries backed up before an edit. Whether a program holds the track is read from the
 * application's own tables, while installed and running programs come from the detector.
 * createBackupsForTrack starts from that same answer and adds the backup's id or the error to each
 * program that holds the track.
 */
import type { DjProgramSlug } from '../../../common/dj';
import type { DjTrackPresence } from '../../../common/tags';
import type { DataSource } from '../../database/data-source';
import { isWithin } from '../../files/paths';
import type { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { seratoVolumeFinder } from '../tracks-by-volume';
import { findLocations } from '../virtualdj/database-locations';

interface Collaborators {
  backups: Pick<DjBackupCoordinator, 'ensureDailyBackupForApp'>;
  detector: Pick<
    DjAppDetector,
    'detectInstalledApps' | 'detectSeratoVolumesDetailed' | 'getDjayProDatabasePath' | 'getRunningApps'
  >;
  places?: () => SystemPlaces;
}

const NO_LIBRARY: Record<DjProgramSlug, string> = {
  serato: 'Serato path not found',
  virtualdj: 'VirtualDJ path not found',
  djay: 'djay Pro database not found',
};

/** Tells which DJ programs hold a file, and backs up their libraries before it is edited there. */
export class DjMetadataUpdateService {
  readonly #backups: Collaborators['backups'];
  readonly #detector: Collaborators['detector'];
  readonly #places: () => SystemPlaces;
  readonly #db: DataSource;

  constructor({ backups, detector, places = systemPlaces }: Collaborators, db: DataSource) {
    this.#backups = backups;
    this.#detector = detector;
    this.#places = places;
    this.#db = db;
  }

  async checkTrackInDjApps(filePath: string): Promise<DjTrackPresence> {
    const running = await this.#detector.getRunningApps();
    // An empty array drops 'm3u' from the list and narrows slug to the programs that can have a
    // library.
    const djApps = (await this.#detector.detectInstalledApps()).flatMap(({ slug, name }) =>
      slug === 'm3u'
        ? []
        : {
            djApp: slug,
            appName: name,
            hasTrack: this.checkIfDjAppHasTrack(slug, filePath),
            isRunning: running.includes(slug),
          },
    );
    // A running program counts even when it does not hold the track: with Serato open and a track
    // known to djay alone, canProceed is false.
    const runningApps = djApps.filter(({ isRunning }) => isRunning).map(({ djApp }) => djApp);
    return { filePath, djApps, canProceed: runningApps.length === 0, runningApps };
  }

  /** Backs up the libraries that hold the track. */
  async createBackupsForTrack(filePath: string, reason: string): Promise<DjTrackPresence> {
    const presence = await this.checkTrackInDjApps(filePath);
    for (const program of presence.djApps) {
      if (!program.hasTrack) continue;
      const { backupId, error } = await this.createBackupForApp(program.djApp, reason, filePath);
      Object.assign(program, { ...(backupId && { backupId }), ...(error && { error }) });
    }
    return presence;
  }

  /** As the last reading of the program's library had it. */
  checkIfDjAppHasTrack(slug: DjProgramSlug, filePath: string): boolean {
    // The joins need a row in each table, so a program or track without one gives false, not an
    // error.
    const rows = this.#db.query(
      `SELECT 1 FROM dj_track_data JOIN dj_apps ON dj_apps.id = djAppId JOIN tracks ON tracks.id = trackId
      WHERE slug = ? AND filePath = ?`,
      [slug, filePath],
    );
    return rows.length > 0;
  }

  /** Backs up the library that a file belongs to, unless that was done today. */
  async createBackupForApp(
    slug: DjProgramSlug,
    reason: string,
    filePath: string,
  ): Promise<{ success: boolean; backupId?: string; error?: string }> {
    const path = await this.#libraryOf(slug, filePath);
    // A missing library is answered as an error text and does not throw, so the loop in
    // createBackupsForTrack goes on to the next program.
    if (!path) return { success: false, error: NO_LIBRARY[slug] };
    const { backupId, error } = await this.#backups.ensureDailyBackupForApp(slug, path, reason);
    return { success: error === undefined, backupId, error };
  }

  async #libraryOf(slug: DjProgramSlug, filePath: string): Promise<string | undefined> {
    if (slug === 'djay') return this.#detector.getDjayProDatabasePath();
    if (slug === 'serato') return seratoVolumeFinder(await this.#detector.detectSeratoVolumesDetailed())(filePath);
    const locations = await findLocations(this.#places());
    // A drive's own library wins over the first one listed. An entry without volumePath cannot
    // match here and serves only as that first one; with no locations the result is undefined.
    const own = locations.find(({ volumePath }) => volumePath && isWithin(volumePath, filePath));
    return (own ?? locations[0])?.basePath;
  }
}
