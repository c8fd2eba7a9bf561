/*
 * Wraps the import of one DJ library in the steps that the programs share: look up the program's
 * row, ask when the library file was written, import, and put what is thrown into the errors of
 * the result. A full sync ends by noting the file's time in ImportedFiles. A sync of changes asks
 * ImportedFiles about that time first, and either hands over to the full sync or imports only the
 * rest. That note is what links the two.
 */
import type { DjProgramSlug } from '../../../common/dj';
import type { DjAppSyncResult } from '../../../common/dj-sync';
import { messageOf } from '../../../common/failures';
import { logger } from '../../logger';
import { programId } from '../program-rows';
import { ImportedFiles } from './import/imported-files';
import type { SyncLibrary } from './import/sync-library';
import type { ReportProgress } from './program-sync';
import { type Counts, emptyResult, progressOf, type SayProgress, SHORT_NAMES, seconds } from './sync-report';

/** The file in which a program keeps its library. */
export interface LibraryFile {
  slug: DjProgramSlug;
  path: string;
  getModifiedTime(): Promise<Date | null>;
}

/** One sync of one library. The program's own part adds to the result what it brought in. */
export interface SyncRun {
  programId: number;
  result: DjAppSyncResult;
}

/** Imports everything, and remembers when the file was written. Never rejects: the result tells what went wrong. */
export async function syncEverything(
  { slug, path, getModifiedTime }: LibraryFile,
  { db }: SyncLibrary,
  report: ReportProgress | undefined,
  importAll: (run: SyncRun, say: SayProgress) => Promise<Counts>,
): Promise<DjAppSyncResult> {
  const name = SHORT_NAMES[slug];
  const result = emptyResult(slug);
  const say = progressOf(slug, report);
  const start = Date.now();
  try {
    say('detecting', 5, `Initializing ${name} sync...`);
    const program = programId(db, slug);
    say('database', 10, `Reading ${name} database...`, slug === 'djay' ? { currentFile: path } : undefined);
    const modifiedAt = await getModifiedTime();
    // No time means no file. The result then goes back with one error and a duration of 0, and
    // neither the import nor the 'complete' report happens.
    if (!modifiedAt) {
      result.errors.push(`${name} database not found${slug === 'serato' ? ' on volume' : ''}`);
      return result;
    }
    const counts = await importAll({ programId: program, result }, say);
    // Only after the import: one that throws leaves the time unnoted, so the file is not taken as
    // done. The time itself was read before the import, so a write by the program in the meantime
    // is later than what is noted here.
    new ImportedFiles(db, program, 'database').note(path, modifiedAt);
    result.duration = Date.now() - start;
    say('complete', 100, `Sync complete in ${seconds(result.duration)}s`, counts);
    logger.info(`${name} full sync completed:`, result);
  } catch (error) {
    logger.error(`${name} sync failed:`, error);
    // What the import had already added to the result stays in it, beside this error.
    result.errors.push(`Sync failed: ${messageOf(error)}`);
  }
  return result;
}

/** Syncs everything when the file has changed, and else only what lies beside it. Never rejects. */
export async function syncChanges(
  { slug, path, getModifiedTime }: LibraryFile,
  { db }: SyncLibrary,
  fullSync: () => Promise<DjAppSyncResult>,
  importRest?: (run: SyncRun) => Promise<void>,
): Promise<DjAppSyncResult> {
  const name = SHORT_NAMES[slug];
  const result = emptyResult(slug);
  const start = Date.now();
  try {
    const program = programId(db, slug);
    const modifiedAt = await getModifiedTime();
    if (!modifiedAt) {
      result.errors.push(`${name} database not found`);
      return result;
    }
    if (new ImportedFiles(db, program, 'database').isChanged(path, modifiedAt)) {
      logger.info(`${name} database changed, performing full sync`);
      // The await keeps a rejection of the full sync inside this try. Its result replaces the one
      // made above, which is still empty.
      return await fullSync();
    }
    await importRest?.({ programId: program, result });
    result.duration = Date.now() - start;
    if (importRest) logger.info(`${name} incremental sync completed:`, result);
    else logger.debug(`${name} database unchanged, skipping sync`);
  } catch (error) {
    logger.error(`${name} incremental sync failed:`, error);
    result.errors.push(`Incremental sync failed: ${messageOf(error)}`);
  }
  return result;
}
