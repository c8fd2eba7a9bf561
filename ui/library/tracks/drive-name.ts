import type { SerializedTrack, VolumeInfo } from '../../../common/library';

/** The name of the drive that holds a track, as the system shows it. Nothing for a drive that nobody knows. */
export function getDriveNameForTrack(
  { filePath }: Pick<SerializedTrack, 'filePath'>,
  volumes: readonly Pick<VolumeInfo, 'mountPath' | 'volumeName'>[] = [],
): string | undefined {
  if (volumes.length === 0) {
    const [, parent, name] = filePath.split('/');
    return parent === 'Volumes' ? name : undefined;
  }
  const slashed = (path: string) => path.replaceAll('\\', '/');
  const path = slashed(filePath);
  const holding = volumes
    .toSorted((one, other) => other.mountPath.length - one.mountPath.length)
    .find(({ mountPath }) => `${path}/`.startsWith(`${slashed(mountPath).replace(/\/$/, '')}/`));
  return holding?.volumeName;
}
