import type { Feature } from '../../feature';
import type { Drives } from '../../library/volumes/drives';
import { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { setupExportHandlers } from './export-handlers';
import { DjExportService } from './export-service';

interface Collaborators {
  detector: DjAppDetector;
  drives: Drives;
  /** Brings the library of a program into ours once more. */
  readLibrary(program: 'serato' | 'virtualdj'): Promise<unknown>;
}

/** Playlists on their way into the DJ programs and into files. */
export class ExportServices implements Feature {
  readonly name = 'DJ export';

  readonly detector: DjAppDetector;
  readonly service: DjExportService;
  readonly readLibrary: Collaborators['readLibrary'];

  constructor({ detector, drives, readLibrary }: Collaborators) {
    this.detector = detector;
    this.readLibrary = readLibrary;
    this.service = new DjExportService({ detector, drives, backups: DjBackupCoordinator.getInstance() });
  }

  setupHandlers(): void {
    setupExportHandlers(this);
  }
}
