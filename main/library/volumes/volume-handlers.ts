/*
 * Answers two requests: one reads the stored drives, the other has the mounts looked at anew and
 * replies without a value once that is done.
 */
import { handleWithAuth } from '../../shell/requests';
import type { VolumeDetectionService } from './volume-detection-service';
import type { VolumeRepository } from './volume-repository';

interface VolumeServices {
  volumes: VolumeRepository;
  volumeDetection: VolumeDetectionService;
}

export function setupVolumeHandlers({ volumes, volumeDetection }: VolumeServices): void {
  handleWithAuth('volume:getAll', () => volumes.getAllVolumes());
  handleWithAuth('volume:checkStatus', () => volumeDetection.checkVolumesNow());
}
