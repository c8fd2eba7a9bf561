import type { DjCrateInfo, DjCrateMembership, DjProgramSlug } from '../../../common/dj';

/** A row of a tree of crates. */
interface CrateNode {
  /** Below 0 for a crate that does not exist yet. */
  id: number;
  name: string;
  path: string;
  depth: number;
  containsDeletedTrack: boolean;
}

export interface CrateGroup {
  djAppSlug: DjProgramSlug;
  djAppName: string;
  crates: CrateNode[];
}

const separatorOf = (path: string) => (path.includes('/') ? '/' : '\\');

/** The paths of the crates that hold the one at this path, from the top. */
function ancestorCratePaths(path: string): string[] {
  const separator = separatorOf(path);
  const names = path.split(separator);
  return names.slice(1).map((_name, index) => names.slice(0, index + 1).join(separator));
}

function crateNameOf(path: string): string {
  return path.slice(path.lastIndexOf(separatorOf(path)) + 1);
}

/** Name by name, so that "House 2" does not come between "House" and the crates in it. */
function compareCratePaths(a: string, b: string): number {
  const [names, others] = [a, b].map((path) => path.split(separatorOf(path))) as [string[], string[]];
  for (const [index, name] of names.entries()) {
    const order = name.localeCompare(others[index] ?? '');
    if (order !== 0) return order;
  }
  return names.length - others.length;
}

/**
 * The crates that hold a track and those around them, by program. One that only stands in the path of others may not exist
 * yet: it can be made. Without the list of all crates, nobody knows which do.
 */
export function buildCrateGroups(
  memberships: readonly DjCrateMembership[],
  allCrates: readonly DjCrateInfo[] | undefined,
): CrateGroup[] {
  const groups = new Map<DjProgramSlug, CrateGroup>();
  let newId = -1;
  for (const { djAppSlug, djAppName, cratePath } of memberships) {
    const group = groups.get(djAppSlug) ?? { djAppSlug, djAppName, crates: [] };
    groups.set(djAppSlug, group);
    for (const path of [cratePath, ...(allCrates ? ancestorCratePaths(cratePath) : [])]) {
      if (group.crates.some((crate) => crate.path === path)) continue;
      const member = memberships.find((crate) => crate.djAppSlug === djAppSlug && crate.cratePath === path);
      const known = allCrates?.find((crate) => crate.djAppSlug === djAppSlug && crate.path === path);
      group.crates.push({
        id: member?.crateId ?? known?.id ?? newId--,
        name: member?.crateName ?? known?.name ?? crateNameOf(path),
        path,
        depth: ancestorCratePaths(path).length,
        containsDeletedTrack: member !== undefined,
      });
    }
  }
  for (const { crates } of groups.values()) crates.sort((a, b) => compareCratePaths(a.path, b.path));
  return [...groups.values()].sort((a, b) => a.djAppName.localeCompare(b.djAppName));
}

export interface CrateEntry {
  path: string;
  name: string;
  depth: number;
  /** False for one that only holds such a crate. */
  isActualCrate: boolean;
}

interface CrateTree {
  djAppSlug: DjProgramSlug;
  djAppName: string;
  /** By the drive or folder of the program's library. */
  volumes: Map<string, CrateEntry[]>;
}

/** The crates that hold a track and those that they lie in, by program and drive. */
export function buildCrateTree(memberships: readonly DjCrateMembership[]): CrateTree[] {
  const trees = new Map<DjProgramSlug, CrateTree>();
  for (const { djAppSlug, djAppName, volumePath } of memberships) {
    const tree = trees.get(djAppSlug) ?? { djAppSlug, djAppName, volumes: new Map() };
    trees.set(djAppSlug, tree);
    if (tree.volumes.has(volumePath)) continue;
    const crates = memberships.filter((crate) => crate.djAppSlug === djAppSlug && crate.volumePath === volumePath);
    tree.volumes.set(volumePath, entriesOf(crates));
  }
  return [...trees.values()];
}

function entriesOf(crates: readonly DjCrateMembership[]): CrateEntry[] {
  const names = new Map(crates.map(({ cratePath, crateName }) => [cratePath, crateName]));
  const paths = new Set(crates.flatMap(({ cratePath }) => [...ancestorCratePaths(cratePath), cratePath]));
  return [...paths].sort(compareCratePaths).map((path) => ({
    path,
    name: names.get(path) ?? crateNameOf(path),
    depth: ancestorCratePaths(path).length,
    isActualCrate: names.has(path),
  }));
}

/** The last folder of a drive's path is its name. */
export function volumeLabel(path: string): string {
  return path.split(/[\\/]/).findLast((name) => name !== '') ?? 'Local';
}
