/*
 * Runs the sync jobs that span several DJ libraries and sums up what each library yields. Every
 * job first finds the locations, then opens one pass over them, reads them one after the other and
 * ends the pass whatever happens. An ordinary error is logged or collected and the loop goes on
 * with the next library, whereas a StoppedError leaves the job at once and its partial result is
 * lost. Full and incremental syncs also take a turn per program, so that overlapping jobs do not
 * read the same program at the same time.
 */
import { DJ_PROGRAM_NAMES, type DjProgramSlug, type DjSyncProgress } from '../../../common/dj';
import type { DjAppSyncResult, DjSingleTrackSyncResult, DjSyncResult } from '../../../common/dj-sync';
import { messageOf } from '../../../common/failures';
import type { DataSource } from '../../database/data-source';
import { inTurn } from '../../files/turns';
import { StoppedError } from '../../jobs';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { programId } from '../program-rows';
import { addProgram, createEmptyAggregatedResult, mergeLocation } from './aggregated-result';
import { getFileMtime, ImportedFiles } from './import/imported-files';
import type { ProgramLocations } from './program-locations';
import type { ProgramLocation, ProgramSync, ReportProgress } from './program-sync';
import { emptyResult, progressOf, SHORT_NAMES, seconds } from './sync-report';

/** Reads one library after the other. */
interface OpenPass {
  /**
   * Opening only names the library. The work starts when one of the returned methods is called,
   * and those can reject, so callers keep the call inside their try.
   */
  open(location: ProgramLocation): Required<ProgramSync>;
  /**
   * Has to be awaited once for each pass that was started. withPass does this for all jobs.
   */
  end(): Promise<void>;
}

export interface SyncCollaborators {
  locations: Pick<ProgramLocations, 'find' | 'detectSeratoVolumes'>;
  /**
   * Gets all locations of the job at once, not just the one to be read next, since libraries can
   * depend on each other.
   */
  startPass(locations: ProgramLocation[], signal: AbortSignal): OpenPass;
  /** Brings the record of the drives up to date: crates keep the tracks of those that are away. */
  checkDrives(): Promise<void>;
  db: DataSource;
}

export interface HistoryImportResult {
  historyEntriesImported: number;
  errors: string[];
}

interface Program {
  slug: DjProgramSlug;
  /** As the log calls one of its libraries. */
  library: string;
}

/** In the order in which they are read. */
const PROGRAMS: Program[] = [
  { slug: 'serato', library: 'Serato volume' },
  { slug: 'virtualdj', library: 'VirtualDJ at' },
  { slug: 'djay', library: 'djay Pro at' },
];

/** Two syncs of one program are kept apart, whoever has asked for them. */
const turnOf = (slug: DjProgramSlug) => `sync with ${slug}`;

/** A report of one library, by its number among all that are read, and how many these are. */
type ReportLibrary = (progress: DjSyncProgress, index: number, total: number) => void;

/** What can be done with the libraries of all programs together. A library that fails keeps no other from being read. */
export class SyncJobs {
  readonly #on: SyncCollaborators;

  constructor(collaborators: SyncCollaborators) {
    this.#on = collaborators;
  }

  /** Everything in all libraries. */
  async syncAll(signal: AbortSignal, report: ReportLibrary): Promise<DjSyncResult> {
    const result = createEmptyAggregatedResult();
    const start = Date.now();
    const all = await this.#findLocations(PROGRAMS);
    await this.#withPass(all, signal, async (pass) => {
      for (const program of PROGRAMS) {
        // Programs keep their order in the list, so this is where the program's block begins. With
        // two Serato volumes and one VirtualDJ database, VirtualDJ starts at index 2 of a total of
        // 3.
        const first = all.findIndex(({ slug }) => slug === program.slug);
        // A program without locations is skipped entirely: the window hears of no scan and the
        // result gets no entry for it.
        if (first < 0) continue;
        const reportAs = (index: number) => (progress: DjSyncProgress) => report(progress, index, all.length);
        progressOf(program.slug, reportAs(first))('detecting', 0, `Detecting ${SHORT_NAMES[program.slug]}...`);
        await this.#syncProgram(pass, program, all, reportAs, result);
      }
    });
    result.duration = Date.now() - start;
    return result;
  }

  async #syncProgram(
    pass: OpenPass,
    { slug, library }: Program,
    all: ProgramLocation[],
    reportAs: (index: number) => ReportProgress,
    result: DjSyncResult,
  ): Promise<void> {
    sendToMainWindow('dj:app:scan-start', { djAppSlug: slug, djAppName: DJ_PROGRAM_NAMES[slug] });
    let program: DjAppSyncResult | undefined;
    const failures: string[] = [];
    try {
      // Goes through the whole list and skips other programs, so that the index stays the number
      // among all libraries. Filtering first would restart the numbers at 0 for each program.
      for (const [index, location] of all.entries()) {
        if (location.slug !== slug) continue;
        try {
          // The pass is opened inside the turn, so the library is read only once an earlier sync
          // of the same program is through.
          const synced = await inTurn(turnOf(slug), () => pass.open(location).fullSync(reportAs(index)));
          // The merged result is undefined until a first library succeeds, and it stays so when
          // all of them fail.
          program = mergeLocation(program, synced);
        } catch (error) {
          // Noted before the check for a stop, so that the scan-end message below reports no
          // success for a stopped scan either.
          failures.push(`Failed to sync ${library} ${location.path}: ${messageOf(error)}`);
          if (error instanceof StoppedError) throw error;
          logger.error(`Failed to sync ${library} ${location.path}:`, error);
        }
      }
    } finally {
      // The window shows that the program is being read until it hears this.
      sendToMainWindow('dj:app:scan-end', {
        djAppSlug: slug,
        success: failures.length === 0 && program?.errors.length === 0,
        cuePointsImported: program?.cuePointsImported,
        loopsImported: program?.loopsImported,
      });
    }
    // Not reached after a stop. Failures are added here separately because a program whose
    // libraries all failed has no result that could carry them.
    result.errors.push(...failures);
    if (program) addProgram(result, slug, program);
  }

  /** What has changed since the last time. Yields no result when nothing has. */
  async syncChanges(signal: AbortSignal): Promise<{ result: DjSyncResult; isChanged: boolean }> {
    const result = createEmptyAggregatedResult();
    const start = Date.now();
    const all = await this.#findLocations(PROGRAMS);
    let isChanged = false;
    await this.#withPass(all, signal, async (pass) => {
      for (const location of all) {
        // Serato is always opened and decides for itself what has changed. For the others the time
        // of the database file decides, which saves opening them.
        if (location.slug !== 'serato' && !(await this.#isNewer(location))) continue;
        try {
          const synced = await inTurn(turnOf(location.slug), () => pass.open(location).incrementalSync());
          const { cratesImported = 0, playlistsImported = 0, cuePointsImported, errors } = synced;
          // The other programs got here only because their file is newer, so they count as changed
          // even with zero imports. Serato counts only with at least one crate or cue point: 0
          // crates and 3 cue points make it true, 0 and 0 leave it as it was.
          isChanged ||= location.slug !== 'serato' || cratesImported + cuePointsImported > 0;
          result.cratesImported += cratesImported + playlistsImported;
          result.errors.push(...errors);
        } catch (error) {
          if (error instanceof StoppedError) throw error;
          // Only logged at debug level and not added to the errors, unlike in a full sync. The
          // remaining libraries are still read.
          logger.debug(`Incremental sync skipped for ${location.slug} ${location.path}:`, error);
        }
      }
    });
    result.duration = Date.now() - start;
    return { result, isChanged };
  }

  async #isNewer({ slug, path }: ProgramLocation): Promise<boolean> {
    // A file whose time cannot be had gives null and counts as not newer, so its library is passed
    // over without an error.
    const modifiedAt = await getFileMtime(path);
    const files = new ImportedFiles(this.#on.db, programId(this.#on.db, slug), 'database');
    return modifiedAt !== null && files.isChanged(path, modifiedAt);
  }

  /** The plays of Serato. Those of the other programs come with everything else. */
  async importHistory(signal: AbortSignal, report: ReportProgress): Promise<HistoryImportResult> {
    const result: HistoryImportResult = { historyEntriesImported: 0, errors: [] };
    const start = Date.now();
    const all = await this.#findLocations(PROGRAMS.filter(({ slug }) => slug === 'serato'));
    await this.#withPass(all, signal, async (pass) => {
      for (const location of all) {
        try {
          // Plays and errors are added up over all volumes. A volume that throws adds one error
          // and leaves the plays of the earlier ones counted.
          const { historyEntriesImported, errors } = await pass.open(location).syncHistory(report);
          result.historyEntriesImported += historyEntriesImported;
          result.errors.push(...errors);
        } catch (error) {
          if (error instanceof StoppedError) throw error;
          logger.error(`Serato history import failed for ${location.path}:`, error);
          result.errors.push(`Serato history import failed for ${location.path}: ${messageOf(error)}`);
        }
      }
    });
    const plays = `${result.historyEntriesImported} new plays`;
    logger.info(`DJ history import complete in ${seconds(Date.now() - start)}s: ${plays}`);
    return result;
  }

  /** The cue points and loops of one track, from the first library of each program that knows it. */
  async syncSingleTrack(trackId: number, filePath: string, signal: AbortSignal): Promise<DjSingleTrackSyncResult> {
    const result: DjSingleTrackSyncResult = { success: true, appsWithData: [], cuePointsImported: 0, loopsImported: 0 };
    const all = await this.#findLocations(PROGRAMS);
    await this.#withPass(all, signal, async (pass) => {
      for (const location of all) {
        // Once a library of a program knew the track, its other libraries are skipped. One that
        // fails or does not know the track adds no slug, so the next library of that program still
        // gets its chance.
        if (result.appsWithData.includes(location.slug)) continue;
        try {
          const { success, cuePoints, loops } = await pass.open(location).syncSingleTrack(trackId, filePath);
          // Not knowing the track is no error. The overall success stays true even if no library
          // knows it.
          if (!success) continue;
          result.appsWithData.push(location.slug);
          result.cuePointsImported += cuePoints;
          result.loopsImported += loops;
        } catch (error) {
          if (error instanceof StoppedError) throw error;
          logger.debug(`Single track sync skipped for ${location.slug} ${location.path}:`, error);
        }
      }
    });
    const imported = `${result.cuePointsImported} cues, ${result.loopsImported} loops`;
    logger.debug(`Single track sync complete: ${result.appsWithData.join(', ')} - ${imported}`);
    return result;
  }

  /** One program alone, beside whatever else runs. */
  async syncOne(slug: DjProgramSlug, signal: AbortSignal, report: ReportProgress): Promise<DjAppSyncResult> {
    const name = DJ_PROGRAM_NAMES[slug];
    const all = await this.#on.locations.find(slug);
    // Answers with an error in the result instead of throwing, and neither drives nor a pass are
    // touched.
    if (all.length === 0) return { ...emptyResult(slug), errors: [`No ${name} installations found`] };
    const start = Date.now();
    let result = emptyResult(slug);
    await this.#withPass(all, signal, async (pass) => {
      for (const location of all) {
        try {
          const synced = await inTurn(turnOf(slug), () => pass.open(location).fullSync(report));
          // Starts from an empty result, so there is something to return and to collect errors in
          // even when each library fails.
          result = mergeLocation(result, synced);
        } catch (error) {
          if (error instanceof StoppedError) throw error;
          logger.error(`${name} sync failed for ${location.path}:`, error);
          result.errors.push(`Failed to sync ${location.path}: ${messageOf(error)}`);
        }
      }
    });
    // The measured time replaces the merged duration, so it covers the whole pass including waits
    // for a turn.
    return { ...result, duration: Date.now() - start };
  }

  async #findLocations(programs: Program[]): Promise<ProgramLocation[]> {
    const found: ProgramLocation[] = [];
    // One program after the other, in the order given. That keeps the libraries of a program next
    // to each other, which the numbering in syncAll relies on.
    for (const { slug } of programs) {
      const locations = await this.#on.locations.find(slug);
      const paths = locations.map(({ path }) => path).join(', ');
      if (locations.length > 0)
        logger.info(`Found ${SHORT_NAMES[slug]} data at ${locations.length} locations: ${paths}`);
      found.push(...locations);
    }
    return found;
  }

  async #withPass(
    locations: ProgramLocation[],
    signal: AbortSignal,
    work: (pass: OpenPass) => Promise<void>,
  ): Promise<void> {
    // Without locations the work is never called, so the caller keeps its empty result and no pass
    // is started.
    if (locations.length === 0) return;
    // Comes before the pass starts, so that the libraries are read with the record of the drives
    // already up to date.
    await this.#on.checkDrives();
    const pass = this.#on.startPass(locations, signal);
    try {
      await work(pass);
    } finally {
      // Runs after success, failure and stop alike. An error from the work is passed on once the
      // pass has ended.
      await pass.end();
    }
  }
}
