import { delimiter } from 'node:path';
import type { DjProgramSlug } from '../../../common/dj';
import { desktopShell } from '../../../platform/desktop-shell';
import { runWithConcurrency } from '../../concurrency';
import { logger } from '../../logger';
import { findSeratoVolumes, hasSeratoData } from '../detection/serato-volumes';
import { DjayProDatabaseReader } from '../djay/library-reader';
import { VirtualDJDatabaseReader } from '../virtualdj/database-reader';
import type { LocationOf, ProgramLocation } from './program-sync';

const FOLDERS_AT_ONCE = 4;

/** Finds the libraries of the DJ programs on this computer and on the drives that are there. */
export class ProgramLocations {
  /** While the application is developed, it can be pointed at some Serato folders, and then sees nothing else. */
  #chosenSeratoFolders(): string[] | undefined {
    const folders = process.env.HARBENLOW_SERATO_VOLUMES;
    return folders && !desktopShell().process.isPackaged ? folders.split(delimiter).filter(Boolean) : undefined;
  }

  async detectSeratoVolumes(): Promise<string[]> {
    const chosen = this.#chosenSeratoFolders();
    if (!chosen) return (await findSeratoVolumes()).map(({ seratoDir }) => seratoDir);
    const answers = await runWithConcurrency(chosen, hasSeratoData, FOLDERS_AT_ONCE);
    const valid = chosen.filter((_folder, index) => answers[index]);
    logger.warn(`[DEV] HARBENLOW_SERATO_VOLUMES override active: ${valid.join(', ') || '(none valid)'}`);
    return valid;
  }

  async find<Slug extends DjProgramSlug>(program: Slug): Promise<LocationOf<Slug>[]>;
  async find(slug: DjProgramSlug): Promise<ProgramLocation[]> {
    if (slug === 'serato') return (await this.detectSeratoVolumes()).map((path) => ({ slug, path }));
    if (this.#chosenSeratoFolders()) return [];
    if (slug === 'virtualdj')
      return (await VirtualDJDatabaseReader.findDatabases()).map((location) => ({ slug, ...location }));
    return (await DjayProDatabaseReader.findDatabases()).map((location) => ({ slug, ...location }));
  }
}
