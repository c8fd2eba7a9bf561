import type { DataSource } from '../../database/data-source';
import { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { DjDatabasePropagator } from './dj-database-propagator';
import { DjMetadataUpdateService } from './dj-metadata-update-service';
import { SeratoMetadataWriterService } from './serato-metadata-writer';
import { VirtualDJMetadataWriterService } from './virtualdj-metadata-writer';

interface Collaborators {
  detector: DjAppDetector;
  backups?: DjBackupCoordinator;
  places?: () => SystemPlaces;
}

/** Carries edits of tags and ratings into the libraries of the DJ programs. */
export class PropagationServices {
  readonly virtualDj: VirtualDJMetadataWriterService;
  readonly serato: SeratoMetadataWriterService;
  /** For whatever was written into files. The two writers alone are for edits that reach no file. */
  readonly propagator: DjDatabasePropagator;
  readonly presence: DjMetadataUpdateService;

  constructor(
    { detector, backups = DjBackupCoordinator.getInstance(), places = systemPlaces }: Collaborators,
    db: DataSource,
  ) {
    const collaborators = { detector, backups, places };
    this.virtualDj = new VirtualDJMetadataWriterService(collaborators);
    this.serato = new SeratoMetadataWriterService(collaborators);
    this.propagator = new DjDatabasePropagator(this);
    this.presence = new DjMetadataUpdateService(collaborators, db);
  }
}
