import { delimiter } from 'node:path';
import { filterWithConcurrency } from '../../../common/concurrency';
import type { DjProgramSlug } from '../../../common/dj';
import { desktopShell } from '../../../platform/desktop-shell';
import type { Drives } from '../../library/volumes/drives';
import { logger } from '../../logger';
import { findSeratoVolumes, hasSeratoData } from '../detection/serato-volumes';
import { DjayProDatabaseReader } from '../djay/library-reader';
import { VirtualDJDatabaseReader } from '../virtualdj/database-reader';
import type { LocationOf, ProgramLocation } from './program-sync';

const FOLDERS_AT_ONCE = 4;

/** Finds the libraries of the DJ programs on this computer and on the drives that are there. */
export class ProgramLocations {
  readonly #drives: Pick<Drives, 'isReplaced'>;

  constructor(drives: Pick<Drives, 'isReplaced'>) {
    this.#drives = drives;
  }

  /** While the application is developed, it can be pointed at some Serato folders, and then sees nothing else. */
  #chosenSeratoFolders(): string[] | undefined {
    const folders = process.env.HARBENLOW_SERATO_VOLUMES;
    return folders && !desktopShell().process.isPackaged ? folders.split(delimiter).filter(Boolean) : undefined;
  }

  async detectSeratoVolumes(): Promise<string[]> {
    const chosen = this.#chosenSeratoFolders();
    if (!chosen) {
      const found = await findSeratoVolumes();
      return (await this.#withoutOthers(found, ({ seratoDir }) => seratoDir)).map(({ seratoDir }) => seratoDir);
    }
    const valid = await filterWithConcurrency(chosen, hasSeratoData, FOLDERS_AT_ONCE);
    logger.warn(`[DEV] HARBENLOW_SERATO_VOLUMES override active: ${valid.join(', ') || '(none valid)'}`);
    return valid;
  }

  async find<Slug extends DjProgramSlug>(program: Slug): Promise<LocationOf<Slug>[]>;
  async find(slug: DjProgramSlug): Promise<ProgramLocation[]> {
    if (slug === 'serato') return (await this.detectSeratoVolumes()).map((path) => ({ slug, path }));
    if (this.#chosenSeratoFolders()) return [];
    if (slug === 'virtualdj') {
      const found = await VirtualDJDatabaseReader.findDatabases();
      return (await this.#withoutOthers(found, ({ path }) => path)).map((location) => ({ slug, ...location }));
    }
    return (await DjayProDatabaseReader.findDatabases()).map((location) => ({ slug, ...location }));
  }

  /**
   * Sticks are often named alike, and have songs at the same paths. What one says of its songs is not for those of
   * another, which the library knows at this place.
   */
  async #withoutOthers<Library>(libraries: Library[], placeOf: (library: Library) => string): Promise<Library[]> {
    const own: Library[] = [];
    for (const library of libraries) if (!(await this.#drives.isReplaced(placeOf(library)))) own.push(library);
    return own;
  }
}
