import {
  type DjExportProgress,
  type DjExportRequest,
  type DjExportResult,
  type DjExportTarget,
  type DjMultiExportResult,
  EXPORT_TARGET_NAMES,
} from '../../../common/dj-export';
import { logger } from '../../logger';
import { messageOf, Refusal } from '../answering';
import { sanitizeCrateName, sanitizePlaylistName, takenFileNames } from '../playlist-names';
import { type SystemPlaces, systemPlaces } from '../system-places';
import { PLAYLIST_EXTENSION } from '../virtualdj/playlist-reader';
import type { ExportCollaborators, ExportPlaylist } from './export-job';
import { exportToM3U } from './m3u-export';
import { exportToSerato, takenCrateNames } from './serato-export';
import { exportToVirtualDJ, playlistFolder } from './virtualdj-export';

const EXPORTS: Record<DjExportTarget, ExportPlaylist> = {
  serato: exportToSerato,
  virtualdj: exportToVirtualDJ,
  m3u: exportToM3U,
};

interface Collaborators extends Omit<ExportCollaborators, 'places'> {
  places?: () => SystemPlaces;
}

/** Writes playlists into the DJ programs and into files, one export at a time. */
export class DjExportService {
  readonly #collaborators: Omit<ExportCollaborators, 'places'>;
  readonly #places: () => SystemPlaces;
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
    if (this.#isRunning) throw new Refusal('Another playlist is being exported. Please wait until that is done.');
    this.#isRunning = true;
    try {
      const { targets } = request;
      for (const target of targets) onProgress({ target, stage: 'queued', percent: 0, message: 'Waiting to start...' });
      const results: DjMultiExportResult['results'] = {};
      const running = new Set<string>();
      for (const target of targets) {
        // Asked at this moment: a program that runs writes over what it does not know of.
        if ((await this.#collaborators.detector.getRunningApps()).includes(target)) {
          running.add(target);
          const name = EXPORT_TARGET_NAMES[target];
          onProgress({ target, stage: 'error', percent: 0, message: `${name} is running` });
          results[target] = failed(`${name} is currently running. Please close it and try again.`);
        } else results[target] = await this.#export(target, request, onProgress);
      }
      const outcome = summaryOf(results, running);
      logger.info(`Multi-target export complete: ${outcome.summary}`);
      return { results, ...outcome };
    } finally {
      this.#isRunning = false;
    }
  }

  /** Whether an export under this name would have to take another one. */
  async playlistExists(target: DjExportTarget, name: string): Promise<boolean> {
    const places = this.#places();
    if (target === 'serato') {
      const volumes = await this.#collaborators.detector.detectSeratoVolumesDetailed();
      return (await takenCrateNames(volumes, undefined, places)).has(sanitizeCrateName(name));
    }
    const folder = target === 'virtualdj' && (await playlistFolder(places));
    if (!folder) return false;
    return (await takenFileNames(folder, PLAYLIST_EXTENSION, places.platform)).has(sanitizePlaylistName(name));
  }

  async #export(
    target: DjExportTarget,
    request: DjExportRequest,
    onProgress: (progress: DjExportProgress) => void,
  ): Promise<DjExportResult> {
    const report = (progress: Omit<DjExportProgress, 'target'>) => onProgress({ target, ...progress });
    try {
      const write = EXPORTS[target] ?? refuse(`Unknown export target: ${target}`);
      if (request.includeParent === false && !request.childCrates?.length)
        refuse('Nothing to export: parent and children are both disabled.');
      if (target !== 'm3u') report({ stage: 'backing_up', percent: 5, message: 'Creating backup...' });
      return await write(request, report, { ...this.#collaborators, places: this.#places() });
    } catch (error) {
      const message = messageOf(error);
      if (!(error instanceof Refusal)) logger.error(`Export to ${target} failed:`, error);
      report({ stage: 'error', percent: 0, message });
      return failed(message);
    }
  }
}

const failed = (error: string): DjExportResult => ({
  success: false,
  tracksExported: 0,
  tracksAddedToDatabase: 0,
  warnings: [],
  error,
});

function refuse(reason: string): never {
  throw new Refusal(reason);
}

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
