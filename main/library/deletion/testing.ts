import type { LaterFeatures } from '../../later-features';
import type { TrackRepository } from '../tracks/track-repository';
import { Drives } from '../volumes/drives';
import type { DetectedVolume } from '../volumes/mounted-volumes';
import { VolumeRepository } from '../volumes/volume-repository';
import { DeletionServices } from './deletion-services';

export const SYSTEM_DRIVE: DetectedVolume = { mountPath: '/', volumeName: '/', volumeType: 'local' };

/** One that is mounted in a folder of a test. */
export const driveAt = (mountPath: string, fileSystemId = 'A'): DetectedVolume => ({
  mountPath,
  volumeName: 'Drive',
  volumeType: 'local',
  fileSystemId,
});

/** Deletes and restores in a folder of a test, with the drives mounted that the test says. */
export function makeTestDeletion(
  tracks: TrackRepository,
  home: string,
  mounted = () => [SYSTEM_DRIVE],
  later: LaterFeatures = {},
) {
  const volumes = new VolumeRepository();
  const drives = new Drives(volumes, async () => mounted());
  const metadataScanner = { startScanning: async () => {} };
  return new DeletionServices({ tracks, volumes: { volumes, drives }, metadataScanner, later }, home);
}
