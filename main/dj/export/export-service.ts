/*
 * Runs a playlist export over the chosen targets, strictly one after the other, and gathers one
 * result for each. A target passes through a check that its program is closed, then its writer,
 * then a look for files that are gone. Failures of a single target become results and progress
 * steps instead of rejections; only a second export at the same time is rejected. The same service
 * also tells whether a playlist name is already taken.
 */
import { filterWithConcurrency } from '../../../common/concurrency';
import {
  type DjExportProgress,
  type DjExportRequest,
  type DjExportResult,
  type DjExportTarget,
  type DjExportTrack,
  type DjMultiExportResult,
  EXPORT_TARGET_NAMES,
} from '../../../common/dj-export';
import { failureOf, isRefusal } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { askDrive } from '../../files/drive-calls';
import { isReadable } from '../../files/not-found';
import { logger } from '../../logger';
import { sanitizeCrateName, sanitizePlaylistName, takenFileNames } from '../playlist-names';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { PLAYLIST_EXTENSION } from '../virtualdj/playlist-reader';
import { type ExportCollaborators, type ExportPlaylist, partsOf, uniqueTracks, warningAbout } from './export-job';
import { exportToM3U } from './m3u-export';
import { exportToSerato, takenCrateNames } from './serato-export';
import { exportToVirtualDJ, playlistFolder } from './virtualdj-export';

/**
 * The writer of each target. A new target needs an entry here, which the Record type enforces.
 */
const EXPORTS: Record<DjExportTarget, ExportPlaylist> = {
  serato: exportToSerato,
  virtualdj: exportToVirtualDJ,
  m3u: exportToM3U,
};

/**
 * How many files at most are looked up at the same time after an export.
 */
const FILES_AT_ONCE = 16;

/**
 * Places come as a function, so that they are asked for at each use and not fixed when the service
 * is made.
 */
interface Collaborators extends Omit<ExportCollaborators, 'places'> {
  places?: () => SystemPlaces;
}

/** Writes playlists into the DJ programs and into files, one export at a time. */
export class DjExportService {
  readonly #collaborators: Omit<ExportCollaborators, 'places'>;
  readonly #places: () => SystemPlaces;
  /**
   * Set for the whole run over all targets, not for each target.
   */
  #isRunning = false;

  constructor({ places = systemPlaces, ...collaborators }: Collaborators) {
    this.#collaborators = collaborators;
    this.#places = places;
  }

  /** One target after the other. Those that fail do not stop the others: the answer tells of each. */
  async exportToMultipleTargets(
    request: DjExportRequest,
    onProgress: (progress: DjExportProgress) => void,
  ): Promise<DjMultiExportResult> {
    // No await stands between this check and the next line, so two calls cannot both pass. It
    // stands before the try: a refused call must not reach the finally and clear the flag of the
    // export that is running.
    if (this.#isRunning) throw new Refusal('other-export');
    this.#isRunning = true;
    try {
      const { targets } = request;
      // Every target is announced before the first one starts, so the later ones are shown as
      // waiting.
      for (const target of targets) onProgress({ target, stage: 'queued', percent: 0, message: 'Waiting to start...' });
      const results: DjMultiExportResult['results'] = {};
      // Targets refused because their program was open. The summary words these differently from
      // other failures.
      const running = new Set<string>();
      for (const target of targets) {
        // Asked at this moment: a program that runs writes over what it does not know of.
        if ((await this.#collaborators.detector.getRunningApps()).includes(target)) {
          running.add(target);
          const program = EXPORT_TARGET_NAMES[target];
          onProgress({ target, ...failedStep(new Refusal('program-runs', { program })) });
          results[target] = failed(new Refusal('close-program', { program }));
        } else results[target] = await this.#export(target, request, onProgress);
      }
      const outcome = summaryOf(results, running);
      logger.info(`Multi-target export complete: ${outcome.summary}`);
      return { results, ...outcome };
    } finally {
      // Runs after a failure too. Otherwise each later export would be refused.
      this.#isRunning = false;
    }
  }

  /** Whether an export under this name would have to take another one. */
  async playlistExists(target: DjExportTarget, name: string): Promise<boolean> {
    const places = this.#places();
    if (target === 'serato') {
      const volumes = await this.#collaborators.detector.detectSeratoVolumesDetailed();
      // The name is cleaned before it is compared, since the taken names are those of crates that
      // exist.
      return (await takenCrateNames(volumes, undefined, places)).has(sanitizeCrateName(name));
    }
    // False for m3u, and nothing when there is no playlist folder. Either way no name counts as
    // taken.
    const folder = target === 'virtualdj' && (await playlistFolder(places));
    if (!folder) return false;
    return (await takenFileNames(folder, PLAYLIST_EXTENSION)).has(sanitizePlaylistName(name));
  }

  async #export(
    target: DjExportTarget,
    request: DjExportRequest,
    onProgress: (progress: DjExportProgress) => void,
  ): Promise<DjExportResult> {
    // Writers do not name their target when they report; it is added here.
    const report = (progress: Omit<DjExportProgress, 'target'>) => onProgress({ target, ...progress });
    try {
      const write = EXPORTS[target];
      // The types rule this out, but the target comes with a request at run time. Thrown inside
      // the try, it fails this target alone.
      if (!write) throw new Refusal('unknown-target', { target });
      // Without the whole and without sections there would be no part to write. A missing
      // includeParent counts as true.
      if (request.includeParent === false && !request.childCrates?.length) throw new Refusal('nothing-to-export');
      if (target !== 'm3u') report({ stage: 'backing_up', percent: 5, message: 'Creating backup...' });
      const result = await write(request, report, { ...this.#collaborators, places: this.#places() });
      // Lost files are looked up after the writing and only add warnings. They neither lower the
      // count of exported tracks nor turn success into failure.
      return { ...result, warnings: [...result.warnings, ...(await warnOfLostFiles(request))] };
    } catch (error) {
      // A refusal is an expected answer, such as an unknown target, and is only reported. Other
      // errors are also logged.
      if (!isRefusal(error)) logger.error(`Export to ${target} failed:`, error);
      report(failedStep(error));
      return failed(error);
    }
  }
}

/** Files can be moved or deleted while a playlist is open. They are in the list all the same: their drive may come back. */
async function warnOfLostFiles(request: DjExportRequest) {
  // A song of the whole usually stands in a section too. Each path is looked up once.
  const tracks = uniqueTracks(partsOf(request).flatMap((part) => part.tracks));
  // A lookup that rejects, for instance because the drive does not answer, counts as lost.
  const isLost = async ({ filePath }: DjExportTrack) =>
    !(await askDrive(filePath, () => isReadable(filePath)).catch(() => false));
  return warningAbout(await filterWithConcurrency(tracks, isLost, FILES_AT_ONCE), 'tracks-not-there');
}

/**
 * A result that tells of the failure in the same shape as a success. The fields of failureOf come
 * last and add the error and its reason.
 */
const failed = (error: unknown): DjExportResult => ({
  success: false,
  tracksExported: 0,
  tracksAddedToDatabase: 0,
  warnings: [],
  ...failureOf(error),
});

/**
 * The last step of a target that failed, so that its progress does not stay at an earlier stage.
 */
function failedStep(failure: unknown): Omit<DjExportProgress, 'target'> {
  const { error: message, reason } = failureOf(failure);
  return { stage: 'error', percent: 0, message, reason };
}

/**
 * One line over all targets, in the order in which they were handled, for example "Serato DJ:
 * Failed (app running), virtualdj: 1 tracks, m3u: Failed". A single failure makes allSucceeded
 * false.
 */
function summaryOf(
  results: DjMultiExportResult['results'],
  running: ReadonlySet<string>,
): Omit<DjMultiExportResult, 'results'> {
  const all = Object.entries(results) as [DjExportTarget, DjExportResult][];
  const describe = ([target, { success, tracksExported }]: (typeof all)[number]) => {
    if (running.has(target)) return `${EXPORT_TARGET_NAMES[target]}: Failed (app running)`;
    return `${target}: ${success ? `${tracksExported} tracks` : 'Failed'}`;
  };
  return { allSucceeded: all.every(([, { success }]) => success), summary: all.map(describe).join(', ') };
}
