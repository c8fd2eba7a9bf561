import { stat } from 'node:fs/promises';
import type { Database } from 'better-sqlite3';
import { isNotFound } from '../../files/not-found';
import { mountedDrives, type SystemPlaces } from '../system-places';
import { normalizeSeratoPath } from './serato-paths';

/** A track of Serato's library. */
interface AssetRow {
  id: number;
  /** Its path from the root of some drive. */
  portableId: string;
  fileName: string;
}

/**
 * The rows of these files, by their paths: those that name the file from the root of its drive. A row that names only the
 * end of the path, or the file's name when no other has it, counts as long as it stands for no other file, as after a
 * move.
 */
export async function findAssets(
  connection: Database,
  filePaths: readonly string[],
  places: SystemPlaces,
): Promise<Map<string, number>> {
  const found = new Map<string, number>();
  const rowsByPath = findRows(
    connection,
    'portableId',
    filePaths.flatMap((path) => [...storedPathsOf(path, places), ...endingsOf(path)]),
  );
  const rowsAt = (keys: string[]) => rowsByPath.get(keys.find((key) => rowsByPath.has(key)) ?? '') ?? [];
  for (const path of filePaths) {
    const [row] = rowsAt(storedPathsOf(path, places));
    if (row) found.set(path, row.id);
  }
  const others = filePaths.filter((path) => !found.has(path));
  const rowsByName = findRows(connection, 'fileName', others.map(nameOf));
  for (const path of others) {
    const [nearest] = rowsAt(endingsOf(path));
    const [namesake, another] = rowsByName.get(nameOf(path)) ?? [];
    const row = nearest ?? (another ? undefined : namesake);
    if (row && !(await isOfAnotherFile(row, path, places))) found.set(path, row.id);
  }
  return found;
}

/** With the capitals that the path has, since the database looks for the text. */
const spelled = (path: string) => path.replaceAll('\\', '/').normalize();

const COLUMNS = { portableId: 'portable_id', fileName: 'file_name' };

/** Rows with one of these texts, by it, the oldest first. */
function findRows(connection: Database, member: keyof typeof COLUMNS, keys: string[]): Map<string, AssetRow[]> {
  const texts = new Set(keys.flatMap((key) => [key, key.normalize('NFD')]));
  const rows = connection
    .prepare<[string], AssetRow>(
      `SELECT id, ifnull(portable_id, '') AS portableId, file_name AS fileName FROM asset
      WHERE ${COLUMNS[member]} IN (SELECT value FROM json_each(?)) ORDER BY id`,
    )
    .all(JSON.stringify([...texts]));
  const groups = new Map<string, AssetRow[]>();
  for (const row of rows) {
    const key = spelled(row[member]);
    groups.set(key, [...(groups.get(key) ?? []), row]);
  }
  return groups;
}

/** From the root of the system's disk, and from that of the drive that the file lies on. */
function storedPathsOf(path: string, { mountFolder }: SystemPlaces): string[] {
  const key = spelled(normalizeSeratoPath(path));
  const drives = mountFolder && `${normalizeSeratoPath(mountFolder)}/`;
  return drives && key.startsWith(drives) ? [key, key.slice(key.indexOf('/', drives.length) + 1)] : [key];
}

/** The path without its first folders, shorter and shorter, down to the last folder. */
function endingsOf(path: string): string[] {
  const names = spelled(normalizeSeratoPath(path)).split('/');
  return Array.from(names.slice(1, -1), (_, index) => names.slice(index + 1).join('/'));
}

function nameOf(path: string): string {
  return spelled(path).split('/').at(-1) ?? '';
}

/** A drive that does not answer may well have another one. A link can lead to the same. */
async function isOfAnotherFile({ portableId }: AssetRow, filePath: string, places: SystemPlaces): Promise<boolean> {
  const { path, home } = places;
  const roots = [path.parse(home).root, ...(await mountedDrives(places))];
  const [own, ...files] = await Promise.all(
    [filePath, ...roots.map((root) => path.join(root, portableId))].map(identityOf),
  );
  return files.some(Boolean) && !(own && files.includes(own));
}

/** None when there is no file. */
async function identityOf(path: string): Promise<string | undefined> {
  try {
    const { dev, ino } = await stat(path, { bigint: true });
    return `${dev} ${ino}`;
  } catch (error) {
    return isNotFound(error) ? undefined : path;
  }
}
