/*
 * Applies new tag values to tracks and tells for each what became of it. A single track and a bulk
 * request share one path: files that are gone are looked up first, then the editor is given a plan
 * for each item, and the plan decides at the moment of the edit whether the track is changed.
 * Ratings that no file will carry go to the DJ programs afterwards, directly for a single track
 * and through the hand-over for a bulk. The only state during a run is the list of applications,
 * which the plans fill in and the results are read from.
 */
import { failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { ApplyOptions, ApplyResult, BulkApplyProgress, TagValues, TrackTagValues } from '../../../common/tags';
import type { DjHandOver } from '../../dj/hand-over/dj-hand-over';
import type { PropagationServices } from '../../dj/propagation/propagation-services';
import { isSupported } from '../../library/tracks/file-types';
import type { TrackRepository } from '../../library/tracks/track-repository';
import type { Drives } from '../../library/volumes/drives';
import { logger } from '../../logger';
import { inGroups } from '../../long-work';
import type { EditedTrack, TagEditor } from '../change-log/tag-editor';
import { findGoneFiles } from '../find-files';
import type { SearchStateRepository } from './search-state-repository';

interface Collaborators {
  editor: Pick<TagEditor, 'editEach'>;
  searchState: Pick<SearchStateRepository, 'clearSuggestionFields'>;
  dj: Pick<PropagationServices, 'presence' | 'serato' | 'virtualDj'> & { handOver: Pick<DjHandOver, 'addTags'> };
  tracks: Pick<TrackRepository, 'getFilePaths'>;
  drives: Pick<Drives, 'find'>;
}

interface Application {
  result: ApplyResult;
  item: TrackTagValues;
  /** The track as it was; none when nothing was changed. */
  track?: EditedTrack;
}

interface Rating {
  trackId: number;
  filePath: string;
  metadata: { stars: number };
}

/**
 * How many tracks are looked up in the database and on the drives in one go.
 */
const FILES_AT_ONCE = 1000;
const NOT_FOUND = failureOf(new Refusal('track-not-found'));
const OFFLINE = failureOf(new Refusal('track-offline'));
const FILE_GONE = failureOf(new Refusal('file-not-found'));

/** Gives tracks the tag values that the user or an online search has chosen. */
export class TagApplication {
  readonly #services: Collaborators;

  constructor(services: Collaborators) {
    this.#services = services;
  }

  async applyToTrack(trackId: number, metadata: TagValues, options: ApplyOptions = {}): Promise<ApplyResult> {
    const [application] = await this.#apply([{ trackId, metadata }], options);
    const [rating] = application ? ratingsForPrograms([application], options) : [];
    // The answer of the DJ programs is merged into the result. Without a rating to pass on,
    // nothing is added to it.
    return { ...(application?.result as ApplyResult), ...(rating && (await this.#rateInPrograms(rating))) };
  }

  /** The results keep the order of the items. */
  async applyBulk(
    items: TrackTagValues[],
    options: ApplyOptions = {},
    onProgress?: (progress: BulkApplyProgress) => void,
  ): Promise<ApplyResult[]> {
    const applications = await this.#apply(items, options, onProgress);
    const ratings = ratingsForPrograms(applications, options);
    // Only noted here, not written, so a bulk does not wait for a DJ program track by track.
    for (const { trackId } of ratings) this.#services.dj.handOver.addTags(trackId, ['rating']);
    return applications.map(({ result }) => result);
  }

  async #apply(
    items: TrackTagValues[],
    { writeToFile = true, source = 'ai_cleanup' }: ApplyOptions,
    onProgress?: (progress: BulkApplyProgress) => void,
  ): Promise<Application[]> {
    // Begins as not found. The plan below replaces this once the editor has the track, so an id
    // without a track keeps it.
    const applications = items.map((item): Application => {
      return { item, result: { trackId: item.trackId, success: false, ...NOT_FOUND } };
    });
    // Done ahead, because a plan answers at once and cannot wait for a drive. When no file is to
    // be written, a missing one is no obstacle and is not looked for.
    const gone = writeToFile ? await this.#findGone(items) : undefined;
    const edits = applications.map((application) => ({
      trackId: application.item.trackId,
      // Returning undefined leaves the track, its suggestions and its log untouched.
      plan: (track: EditedTrack) => {
        const { trackId, metadata } = application.item;
        // Counts as done: the window tells by the drive that nothing was.
        application.result = {
          trackId,
          success: true,
          ...(track.isMissing && { volumeOffline: true, ...OFFLINE }),
        };
        // Comes before the check for gone files, so that a track marked as missing is reported as
        // offline and not as lost.
        if (track.isMissing) return undefined;
        if (gone?.has(track.filePath)) {
          application.result = { trackId, success: false, ...FILE_GONE };
          return undefined;
        }
        // Set only for a track that is changed; ratingsForPrograms skips applications without it.
        application.track = track;
        // Together with the tags: were it left open, it could later overwrite what the user has chosen instead.
        this.#services.searchState.clearSuggestionFields(trackId, namedFields(metadata));
        return { values: metadata, isForFile: writeToFile };
      },
    }));
    // How many items the editor has reported as completed. On a failure this is the border between
    // results that stand and those that do not.
    let done = 0;
    const report = (completed: number) => {
      done = completed;
      // Looks only at the completed part, since later items still say that they were not found.
      // Offline tracks are counted as successes.
      const successCount = applications.slice(0, completed).filter(({ result }) => result.success).length;
      onProgress?.({ completed, total: items.length, successCount, failedCount: completed - successCount });
    };
    try {
      await this.#services.editor.editEach(edits, { source, onProgress: report });
    } catch (error) {
      const failure = failureOf(error);
      // Plans of the failed group may have run already and noted a success, though their edits
      // were rolled back. With 120 items and a last report of 100, the first 100 results stand and
      // 20 get the failure.
      const rest = items.slice(done);
      logger.error(`[METADATA-SEARCH IPC] Failed to apply metadata to ${rest.length} track(s): ${failure.error}`);
      // Built anew without a track, so that no rating is passed on for an edit that did not last.
      const failed = rest.map((item) => ({ item, result: { trackId: item.trackId, success: false, ...failure } }));
      return [...applications.slice(0, done), ...failed];
    }
    return applications;
  }

  /** A file can have vanished since the last scan. Its suggestions stay open, for when it is found again. */
  async #findGone(items: TrackTagValues[]): Promise<Set<string>> {
    const { tracks, drives } = this.#services;
    const gone: string[] = [];
    for (const group of inGroups(items, FILES_AT_ONCE)) {
      const filePaths = tracks.getFilePaths(group.map(({ trackId }) => trackId));
      // Files of other types are not checked: no tags are written into them, so their tracks can
      // be edited in the library without them.
      gone.push(...(await findGoneFiles(filePaths.filter(isSupported), drives)));
    }
    return new Set(gone);
  }

  /** At once, since the user sees what comes of it. What a program does not take now, it gets later. */
  async #rateInPrograms({ trackId, filePath, metadata }: Rating): Promise<Partial<ApplyResult>> {
    const { presence, serato, virtualDj, handOver } = this.#services.dj;
    try {
      const djStatus = await presence.checkTrackInDjApps(filePath);
      const hasTrack = (slug: string) => djStatus.djApps.some((program) => program.djApp === slug && program.hasTrack);
      // A program is written to only when it has the track; otherwise its result is missing from
      // the answer.
      const inVirtualDj = hasTrack('virtualdj') ? await virtualDj.writeMetadata(filePath, metadata) : undefined;
      const inSerato = hasTrack('serato') ? await serato.writeMetadata(filePath, metadata) : undefined;
      // A Serato v4 that has not written its database does not have the rating yet, even if it
      // reports no failure.
      const hasWaited = inSerato?.seratoVersion === 'v4' && !inSerato.sqliteWritten;
      // An open VirtualDJ writes over it when it is closed.
      const isOpen = inVirtualDj && djStatus.djApps.some(({ djApp, isRunning }) => djApp === 'virtualdj' && isRunning);
      // One hand-over is enough, whichever of the programs was the reason.
      if (inVirtualDj?.success === false || inSerato?.success === false || hasWaited || isOpen)
        handOver.addTags(trackId, ['rating']);
      return {
        djStatus,
        ...(inVirtualDj && { virtualDJWriteResult: inVirtualDj }),
        ...(inSerato && { seratoWriteResult: inSerato }),
      };
    } catch (error) {
      // The library has the rating, which is what was asked for.
      logger.warn('[METADATA-SEARCH IPC] Failed to update DJ apps:', error);
      return {};
    }
  }
}

/**
 * A null clears a tag and so names its field; undefined means that the field is not touched. For
 * example, { album: null, year: undefined } gives ['album'].
 */
function namedFields(values: TagValues): string[] {
  return Object.entries(values).flatMap(([field, value]) => (value === undefined ? [] : [field]));
}

/** Ratings that do not get into the DJ programs by way of the file. */
function ratingsForPrograms(
  applications: Application[],
  { writeToFile = true, updateDjApps = true }: ApplyOptions,
): Rating[] {
  if (!updateDjApps) return [];
  return applications.flatMap(({ item, track }) => {
    const { rating } = item.metadata;
    // Without a track nothing was changed. With writing switched on, an mp3 file brings the rating
    // along by itself, while an mp2 file does not.
    if (!track || rating === undefined || (writeToFile && isSupported(track.filePath))) return [];
    // A rating that was cleared is null and is passed on as 0 stars.
    return { trackId: item.trackId, filePath: track.filePath, metadata: { stars: rating ?? 0 } };
  });
}
