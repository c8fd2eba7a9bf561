import type { SerializedTrack, VolumeInfo } from '../../../common/library';

const UNKNOWN_DRIVE = 'Unknown Drive';

/** The name of the drive that holds a track, as the system shows it. */
export function getDriveNameForTrack(
  { filePath }: Pick<SerializedTrack, 'filePath'>,
  volumes: readonly Pick<VolumeInfo, 'mountPath' | 'volumeName'>[] = [],
): string {
  if (volumes.length === 0) {
    const [, parent, name] = filePath.split('/');
    return (parent === 'Volumes' && name) || UNKNOWN_DRIVE;
  }
  const slashed = (path: string) => path.replaceAll('\\', '/');
  const path = slashed(filePath);
  const holding = volumes
    .toSorted((one, other) => other.mountPath.length - one.mountPath.length)
    .find(({ mountPath }) => `${path}/`.startsWith(`${slashed(mountPath).replace(/\/$/, '')}/`));
  return holding?.volumeName ?? UNKNOWN_DRIVE;
}
