import { filterWithConcurrency } from '../../../common/concurrency';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { logger } from '../../logger';
import { withTimeLimit } from '../../time-limit';
import { mountedDrives, type SystemPlaces } from '../system-places';

export interface VirtualDJDatabaseLocation {
  /** The "database.xml" itself. */
  path: string;
  /** The one among the user's own files, or that of another drive. */
  type: 'master' | 'local';
  /** The folder that holds it, beside playlists and history. */
  basePath: string;
  /** The root of the other drive. */
  volumePath?: string;
}

const LETTERS = [...'DEFGHIJKLMNOPQRSTUVWXYZ'];
const DRIVES_AT_ONCE = 4;
const DRIVE_TIME_LIMIT_MS = 500;

/** Begins with the user's own database. Those of the drives that are there now follow. */
export async function findLocations(places: SystemPlaces): Promise<VirtualDJDatabaseLocation[]> {
  const { path } = places;
  const locations: VirtualDJDatabaseLocation[] = [];
  for (const basePath of masterFolders(places)) {
    if (!(await hasDatabase(places, basePath))) continue;
    locations.push({ path: path.join(basePath, 'database.xml'), type: 'master', basePath });
    break;
  }
  for (const volumePath of await drivesWithDatabase(places)) {
    const basePath = path.join(volumePath, 'VirtualDJ');
    locations.push({ path: path.join(basePath, 'database.xml'), type: 'local', basePath, volumePath });
  }
  for (const { type, path } of locations) logger.debug(`Found VirtualDJ ${type} database at: ${path}`);
  const masters = locations.filter(({ type }) => type === 'master').length;
  const counts = `${masters} master, ${locations.length - masters} local`;
  logger.debug(`Found ${locations.length} VirtualDJ database(s): ${counts}`);
  return locations;
}

/** Where VirtualDJ can have its folder for a user. Where there are several, the first counts. */
export function masterFolders({ platform, home, path, ...places }: SystemPlaces): string[] {
  const inDocuments = path.join(places.documents, 'VirtualDJ');
  const inApplicationData = path.join(places.applicationData, 'VirtualDJ');
  if (platform === 'darwin') return [inApplicationData, inDocuments];
  // Versions since 2023 have moved there. What they left in Documents is out of date.
  const inLocalData = path.join(places.localApplicationData, 'VirtualDJ');
  if (platform === 'win32') return [inLocalData, inDocuments, inApplicationData];
  return [path.join(home, '.VirtualDJ'), path.join(home, 'VirtualDJ')];
}

async function drivesWithDatabase(places: SystemPlaces): Promise<string[]> {
  const isWindows = places.platform === 'win32';
  const drives = isWindows ? LETTERS.map((letter) => `${letter}:\\`) : await mountedDrives(places);
  return filterWithConcurrency(
    drives,
    async (drive) => {
      const answer = hasDatabase(places, places.path.join(drive, 'VirtualDJ'));
      // Windows asks an absent drive for half a minute.
      return isWindows ? withTimeLimit(answer, DRIVE_TIME_LIMIT_MS, 'Drive check timeout').catch(() => false) : answer;
    },
    DRIVES_AT_ONCE,
  );
}

/** One that cannot be read now is there all the same. A drive that does not answer has none. */
function hasDatabase({ path }: SystemPlaces, folder: string): Promise<boolean> {
  const database = path.join(folder, 'database.xml');
  return askDrive(database, () => exists(database)).catch(() => false);
}
