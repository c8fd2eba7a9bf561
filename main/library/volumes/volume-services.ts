import type { Feature } from '../../feature';
import type { ReturnedDrive } from '../../later-features';
import { handleWithAuth } from '../../shell/requests';
import { Drives } from './drives';
import { VolumeAutoRescanService } from './volume-auto-rescan-service';
import { VolumeDetectionService } from './volume-detection-service';
import { VolumeRepository } from './volume-repository';

/** The drives that hold the library: which are there, and what is done when one returns. */
export class VolumeServices implements Feature {
  readonly name = 'Volume';

  readonly volumes = new VolumeRepository();
  readonly drives = new Drives(this.volumes);
  readonly detection = new VolumeDetectionService(this.volumes);
  readonly autoRescan: VolumeAutoRescanService;

  constructor(whenDriveReturns: (drive: ReturnedDrive) => Promise<void>) {
    this.autoRescan = new VolumeAutoRescanService(this.volumes, this.detection, whenDriveReturns);
  }

  setupHandlers(): void {
    const failure = 'Error getting all volumes:';
    handleWithAuth('volume:getAll', () => this.volumes.getAllVolumes(), { failure });
    handleWithAuth('volume:checkStatus', () => this.detection.checkVolumesNow(), {
      failure: 'Error during manual volume check:',
    });
  }

  stop(): void {
    this.autoRescan.stopMonitoring();
  }
}
