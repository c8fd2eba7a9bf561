import { execFile } from 'node:child_process';
import { readdir } from 'node:fs/promises';
import { promisify } from 'node:util';
import { listFolder } from '../../files/list-folder';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { withTimeLimit } from '../../time-limit';
import { type SystemPlaces, systemPlaces } from '../system-places';

/** A library of djay Pro that was found on this computer. */
export interface DjayProDatabaseLocation {
  /** The database file. */
  path: string;
  type: 'standard' | 'appstore';
  /** The folder that holds the file. */
  basePath: string;
  /** On macOS, where djay would keep what it has found out about tracks. */
  analysisPath?: string;
}

const LIBRARY_FILES = ['medialibrary.db', 'MediaLibrary.db', 'djayMediaLibrary.db'];
const PACKAGE_ENDING = '.djayMediaLibrary';
const SEARCH_LIMIT_MS = 5000;

const run = promisify(execFile);

/** The first library in the folders where djay keeps one on this system, or none. */
export async function findDatabases(places: SystemPlaces = systemPlaces()): Promise<DjayProDatabaseLocation[]> {
  const found: DjayProDatabaseLocation[] = [];
  for (const { folder, type } of await candidates(places)) {
    const search = findDatabaseInPath(folder, places);
    const database = await withTimeLimit(search, SEARCH_LIMIT_MS, `No answer from ${folder}`).catch(() => undefined);
    if (!database) continue;
    found.push({ ...database, type, ...analysisFolder(places) });
    break;
  }
  logger.debug(`Found ${found.length} djay Pro database(s): ${found.map(({ type }) => type).join(', ')}`);
  return found;
}

async function candidates(places: SystemPlaces): Promise<{ folder: string; type: DjayProDatabaseLocation['type'] }[]> {
  const { platform, home, music, documents, localApplicationData, path } = places;
  const standard = (...names: string[]) => ({ folder: path.join(...names), type: 'standard' }) as const;
  if (platform === 'darwin') {
    const support = ['Library', 'Application Support', 'Algoriddim'];
    const fromStore = (program: string) =>
      ({ folder: path.join(home, 'Library', 'Containers', program, 'Data', ...support), type: 'appstore' }) as const;
    return [
      standard(music, 'djay'),
      standard(home, ...support),
      fromStore('com.algoriddim.djay-pro-mac'),
      fromStore('com.algoriddim.djay-setlist-mac'),
    ];
  }
  if (platform !== 'win32') return [];
  const packages = path.join(localApplicationData, 'Packages');
  const names = await readdir(packages).catch(() => []);
  return [
    standard(music, 'djay'),
    standard(documents, 'djay'),
    ...names
      .filter((name) => /djay|algoriddim/i.test(name))
      .map((name) => standard(packages, name, 'LocalCache', 'Local', 'Algoriddim', 'djay')),
  ];
}

/** Within a library package if there is one, or else in the folder itself. */
async function findDatabaseInPath(folder: string, { path }: SystemPlaces) {
  const entries = await listFolder(folder);
  const packages = entries.filter((entry) => entry.isDirectory() && entry.name.endsWith(PACKAGE_ENDING));
  for (const basePath of [...packages.map(({ name }) => path.join(folder, name)), folder]) {
    for (const name of LIBRARY_FILES) {
      const database = path.join(basePath, name);
      if (await isReadable(database)) return { path: database, basePath };
    }
  }
  return undefined;
}

function analysisFolder({ platform, home, path }: SystemPlaces): { analysisPath?: string } {
  if (platform !== 'darwin') return {};
  const container = path.join(home, 'Library', 'Group Containers', 'VJXTL73S8G.com.algoriddim.userdata');
  return { analysisPath: path.join(container, 'Library', 'Application Support', 'Algoriddim') };
}

/** Whether the program runs now. It exists for macOS and Windows only. */
export async function isDjayProRunning({ platform } = systemPlaces()): Promise<boolean> {
  try {
    if (platform === 'darwin') {
      await run('pgrep', ['-x', 'djay']);
      return true;
    }
    if (platform !== 'win32') return false;
    const { stdout } = await run('tasklist', ['/FI', 'IMAGENAME eq djay.exe', '/NH']);
    return stdout.toLowerCase().includes('djay');
  } catch {
    // Both tools fail when there is no such process.
    return false;
  }
}
