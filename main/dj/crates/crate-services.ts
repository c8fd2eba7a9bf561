/*
 * Wires up what reads and changes the crates of DJ programs: one repository on the given database
 * goes into the service, and both, with the Serato backups, go on to the request handlers.
 */
import type { DataSource } from '../../database/data-source';
import type { TrackRepository } from '../../library/tracks/track-repository';
import type { Drives } from '../../library/volumes/drives';
import { DjBackupCoordinator } from '../backup/backup-coordinator';
import { SeratoBackupService } from '../backup/serato-backup-service';
import type { DjAppDetector } from '../detection/dj-app-detector';
import type { DjHandOver } from '../hand-over/dj-hand-over';
import { setupCrateHandlers } from './crate-handlers';
import { CrateRepository } from './crate-repository';
import { DjAppCrateService } from './crate-service';

interface Collaborators {
  tracks: Pick<TrackRepository, 'getTracksByIds'>;
  detector: DjAppDetector;
  drives: Pick<Drives, 'isReplaced'>;
}

/** The crates and playlists of the DJ programs: asked for, changed, and their backups. */
export class CrateServices {
  readonly crates: CrateRepository;
  readonly service: DjAppCrateService;
  readonly backups = new SeratoBackupService();

  constructor(collaborators: Collaborators, db: DataSource) {
    this.crates = new CrateRepository(db);
    // This is the shared coordinator that the service backs up through, not the field of the same
    // name, which goes to the handlers.
    const backups = DjBackupCoordinator.getInstance();
    this.service = new DjAppCrateService({ ...collaborators, crates: this.crates, backups });
  }

  setupHandlers(handOver: Pick<DjHandOver, 'addCrates'>): void {
    // The spread copies the three fields but no methods, as those sit on the prototype.
    setupCrateHandlers({ ...this, handOver });
  }
}
