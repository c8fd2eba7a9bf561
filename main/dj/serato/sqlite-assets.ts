import type { Database } from 'better-sqlite3';
import { exists } from '../../files/not-found';
import { mountedDrives, type SystemPlaces } from '../system-places';
import { normalizeSeratoPath, pathKey } from './serato-paths';

/** A track of Serato's library. */
interface AssetRow {
  id: number;
  /** Its path from the root of some drive. */
  portableId: string;
  fileName: string;
}

/**
 * The rows of these files, by their paths: those whose own path is the end of the file's, folders and all. A row that
 * only has the same name counts when no other has it and its own file is gone, as after a move.
 */
export async function findAssets(
  connection: Database,
  filePaths: readonly string[],
  places: SystemPlaces,
): Promise<Map<string, number>> {
  const found = new Map<string, number>();
  const rowsByPath = findRows(connection, 'portableId', filePaths.flatMap(endingsOf));
  for (const path of filePaths) {
    const ending = endingsOf(path).find((key) => rowsByPath.has(key));
    const [row] = rowsByPath.get(ending ?? '') ?? [];
    if (row) found.set(path, row.id);
  }
  const others = filePaths.filter((path) => !found.has(path));
  const rowsByName = findRows(connection, 'fileName', others.map(nameOf));
  for (const path of others) {
    const [row, namesake] = rowsByName.get(nameOf(path)) ?? [];
    if (row && !namesake && !(await hasFile(row, places))) found.set(path, row.id);
  }
  return found;
}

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
    const key = pathKey(row[member]);
    groups.set(key, [...(groups.get(key) ?? []), row]);
  }
  return groups;
}

/** The whole path without its root, then shorter and shorter ends of it, down to the last folder. */
function endingsOf(path: string): string[] {
  const names = pathKey(normalizeSeratoPath(path)).split('/');
  const starts = names.length === 1 ? [0] : names.slice(0, -1).keys();
  return Array.from(starts, (start) => names.slice(start).join('/'));
}

function nameOf(path: string): string {
  return pathKey(path).split('/').at(-1) ?? '';
}

/** A drive that does not answer may well have the file. */
async function hasFile({ portableId }: AssetRow, places: SystemPlaces): Promise<boolean> {
  const { path, home } = places;
  const roots = [path.parse(home).root, ...(await mountedDrives(places))];
  const answers = roots.map((root) => exists(path.join(root, portableId)).catch(() => true));
  return (await Promise.all(answers)).includes(true);
}
