import { join, resolve } from 'node:path';
import { failureOf, isRefusal } from '../../../common/failures';
import type { VolumeInfo } from '../../../common/library';
import { systemPlaces } from '../../dj/system-places';
import { makeFolder } from '../../files/make-folder';
import { moveFile } from '../../files/move-file';
import { isWithin } from '../../files/paths';
import type { LibraryServices } from '../../library/library-services';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { DjPoolRoutingRuleRepository, RoutingFacts } from '../accounts/routing-rule-repository';
import { getPoolFolderName } from '../catalogue/built-in-pools';
import { freeNames, sanitizeFilename } from './file-names';

/** Decides where downloads go, and puts them there. */
export class OutputRouter {
  readonly #rules: Pick<DjPoolRoutingRuleRepository, 'findMatching'>;
  readonly #library: Pick<LibraryServices, 'folders' | 'volumes'>;

  readonly #told = new Set<string>();

  constructor(
    rules: Pick<DjPoolRoutingRuleRepository, 'findMatching'>,
    library: Pick<LibraryServices, 'folders' | 'volumes'>,
  ) {
    this.#rules = rules;
    this.#library = library;
  }

  /**
   * Moves a finished download to its place. One that a folder cannot take, as on a full drive, goes to the next best:
   * nobody should have to download it again. Yields the file's path there.
   */
  async store(file: string, facts: RoutingFacts, names: { name: string; label: string }): Promise<string> {
    const refusals = new Map<string, Error>();
    for (;;) {
      const folder = await this.resolveTargetDirectory(facts, [...refusals.keys()]);
      const [first] = refusals;
      if (first && refusals.has(folder)) throw first[1];
      try {
        const path = await moveInto(folder, file, names);
        if (first) this.#tellRefusal(...first, folder);
        return path;
      } catch (error) {
        refusals.set(folder, error as Error);
      }
    }
  }

  /** Once for each folder. */
  #tellRefusal(folder: string, error: Error, instead: string): void {
    logger.warn(`[dj-pools] OutputRouter: ${folder} takes no download, so it is in ${instead}:`, error);
    if (this.#told.has(folder)) return;
    this.#told.add(folder);
    sendToMainWindow('dj:pools:folder-refused', { folder, instead, ...failureOf(error) });
  }

  /** Never fails: what cannot be read leaves the next best folder. Those that have refused the file come last. */
  async resolveTargetDirectory(facts: RoutingFacts, refused: readonly string[] = []): Promise<string> {
    try {
      const folders = [...this.#findByRules(facts), ...this.#findInLibrary()];
      for (const folder of folders.filter((path) => !refused.includes(path))) {
        // In the place of a drive that has just gone, the song would lie hidden below the drive when it returns.
        if (!(await this.#library.volumes.drives.isAway(folder))) return folder;
      }
    } catch (error) {
      logger.error('[dj-pools] OutputRouter: the folder for a download could not be looked up:', error);
    }
    return join(systemPlaces().music, sanitizeFilename(getPoolFolderName(facts.sourcePoolSlug)));
  }

  /** Rules whose drive is away are passed over. */
  #findByRules(facts: RoutingFacts): string[] {
    const rules = this.#rules.findMatching(facts);
    const volumes = rules.length > 0 ? this.#library.volumes.volumes.getAllVolumes() : [];
    const usable = rules.filter(
      ({ destinationPath }) => destinationPath.trim() && isPathReachable(destinationPath, volumes),
    );
    if (usable.length === 0 && rules.length > 0)
      logger.info(`[dj-pools] OutputRouter: all ${rules.length} matching rules lead to drives that are away`);
    return usable.map(({ destinationPath }) => destinationPath);
  }

  #findInLibrary(): string[] {
    const folders = this.#library.folders.getFoldersByAddedOrder();
    return folders.filter(({ isVolumeOnline }) => isVolumeOnline).map(({ path }) => path);
  }
}

/** Replaces nothing there. */
async function moveInto(folder: string, file: string, { name, label }: { name: string; label: string }) {
  await makeFolder(folder);
  for (const names = freeNames(name, label); ; ) {
    const path = join(folder, names.next().value);
    try {
      await moveFile(file, path);
      return path;
    } catch (error) {
      if (!isRefusal(error, 'place-taken')) throw error;
    }
  }
}

/** Whether the drive is there that a path is on. The innermost one decides, and an unknown one counts as there. */
export function isPathReachable(path: string, volumes: Pick<VolumeInfo, 'mountPath' | 'isOnline'>[]): boolean {
  const [holder] = volumes
    .filter(({ mountPath }) => isWithin(resolve(mountPath), resolve(path)))
    .sort((one, other) => other.mountPath.length - one.mountPath.length);
  return holder?.isOnline ?? true;
}
