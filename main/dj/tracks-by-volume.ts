import { dirname } from 'node:path';
import { filterWithConcurrency } from '../../common/concurrency';
import { isWithin } from '../files/paths';
import type { DjAppDetector } from './detection/dj-app-detector';
import { computeVolumeRoot, hasSeratoData, type SeratoVolumeInfo } from './detection/serato-volumes';
import type { SystemPlaces } from './system-places';

const FOLDERS_AT_ONCE = 8;

/** The Serato libraries in their usual places, and those in folders around these files: a drive can be mounted anywhere. */
export async function findSeratoVolumesFor(
  filePaths: readonly string[],
  detector: Pick<DjAppDetector, 'detectSeratoVolumesDetailed'>,
  places: SystemPlaces,
): Promise<SeratoVolumeInfo[]> {
  const usual = await detector.detectSeratoVolumesDetailed();
  const known = new Set(usual.map(({ seratoDir }) => seratoDir));
  const folders = [...new Set(filePaths.flatMap(foldersAround))].filter((folder) => !known.has(folder));
  const others = await filterWithConcurrency(folders, hasSeratoData, FOLDERS_AT_ONCE);
  return [...usual, ...others.map((seratoDir) => ({ seratoDir, volumeRoot: computeVolumeRoot(seratoDir, places) }))];
}

function foldersAround(path: string): string[] {
  const folder = dirname(path);
  return folder === path ? [] : [folder, ...foldersAround(folder)];
}

/**
 * Tells which Serato library a file belongs to, by the folder that holds that library: the one around the file, else the
 * one on the same drive. None for a file on a drive without any.
 */
export function seratoVolumeFinder(volumes: readonly SeratoVolumeInfo[]): (filePath: string) => string | undefined {
  const places = volumes
    .flatMap(({ seratoDir, volumeRoot }) => [seratoDir, volumeRoot].map((folder) => ({ folder, seratoDir })))
    .sort((a, b) => b.folder.length - a.folder.length);
  return (filePath) => places.find(({ folder }) => isWithin(folder, filePath))?.seratoDir;
}

/** The tracks by their Serato library, in their order, and those that belong to none. */
export function groupTracksByVolume<Track extends { filePath: string }>(
  tracks: readonly Track[],
  volumes: readonly SeratoVolumeInfo[],
): { groups: Map<string, Track[]>; unmatched: Track[] } {
  const volumeOf = seratoVolumeFinder(volumes);
  const groups = new Map<string, Track[]>();
  const unmatched: Track[] = [];
  for (const track of tracks) {
    const volume = volumeOf(track.filePath);
    const group = volume === undefined ? unmatched : (groups.get(volume) ?? []);
    if (volume !== undefined) groups.set(volume, group);
    group.push(track);
  }
  return { groups, unmatched };
}
