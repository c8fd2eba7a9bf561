import type { Feature } from '../../feature';
import { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjAppDetector } from '../detection/dj-app-detector';
import { setupExportHandlers } from './export-handlers';
import { DjExportService } from './export-service';

/** Playlists on their way into the DJ programs and into files. */
export class ExportServices implements Feature {
  readonly name = 'DJ export';

  readonly detector: DjAppDetector;
  readonly service: DjExportService;

  constructor(detector: DjAppDetector) {
    this.detector = detector;
    this.service = new DjExportService({ detector, backups: DjBackupCoordinator.getInstance() });
  }

  setupHandlers(): void {
    setupExportHandlers(this);
  }
}
