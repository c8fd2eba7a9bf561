import { filterWithConcurrency } from '../../../common/concurrency';
import { askDrive } from '../../files/drive-calls';
import { exists, isReadable } from '../../files/not-found';
import { seratoDatabasePath } from '../serato/serato-folders';
import { mountedDrives, type SystemPlaces, systemPlaces } from '../system-places';

export interface SeratoVolumeInfo {
  /** The folder that holds the "_Serato_" folder. */
  seratoDir: string;
  /** The root of the drive that it lies on. */
  volumeRoot: string;
}

const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
const DRIVES_AT_ONCE = 4;

/** The folders of the user and of the drives that hold a Serato library, of the first so many that one can be in. */
export async function findSeratoVolumes(
  places: SystemPlaces = systemPlaces(),
  mostChecks = Number.POSITIVE_INFINITY,
): Promise<SeratoVolumeInfo[]> {
  const candidates = [...new Set(await seratoCandidates(places))].slice(0, mostChecks);
  const folders = await filterWithConcurrency(candidates, hasSeratoData, DRIVES_AT_ONCE);
  return folders.map((seratoDir) => ({ seratoDir, volumeRoot: computeVolumeRoot(seratoDir, places) }));
}

async function seratoCandidates(places: SystemPlaces): Promise<string[]> {
  const { platform, home, music } = places;
  if (platform === 'darwin') return [home, music, ...(await mountedDrives(places))];
  if (platform === 'win32') return [home, music, ...(await drivesWithLetters())];
  return [home, '/mnt', '/media'];
}

async function drivesWithLetters(): Promise<string[]> {
  const drives = LETTERS.map((letter) => `${letter}:\\`);
  return filterWithConcurrency(
    drives,
    (drive) => askDrive(drive, () => isReadable(drive)).catch(() => false),
    DRIVES_AT_ONCE,
  );
}

/** One that cannot be read now is there all the same. A drive that does not answer has none. */
export async function hasSeratoData(folder: string): Promise<boolean> {
  const database = seratoDatabasePath(folder);
  return askDrive(database, () => exists(database)).catch(() => false);
}

export function computeVolumeRoot(folder: string, { platform, path }: SystemPlaces = systemPlaces()): string {
  if (platform === 'win32') return path.parse(folder).root;
  const mounts = platform === 'darwin' ? ['Volumes'] : ['mnt', 'media'];
  const [, first = '', drive] = folder.split('/');
  return mounts.includes(first) && drive ? `/${first}/${drive}` : '/';
}
