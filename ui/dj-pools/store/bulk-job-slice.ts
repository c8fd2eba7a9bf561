/*
 * Keeps the state of one bulk job: its overall status, its counts, and an entry for each wish. It
 * does not search or download anything itself; whoever runs the job reports each step through the
 * setters. Statuses and counts are set separately, so a caller that finishes a track has to raise
 * the count as well. Changes replace the job with a copy.
 */
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { Failure } from '../../../common/failures';
import type { Slice } from './dj-pool-store';

type BulkSearchStatus = 'pending' | 'searching' | 'matched' | 'no-matches' | 'error';
type BulkDownloadStatus = 'idle' | 'queued' | 'downloading' | 'done' | 'error';
type BulkStatus = 'idle' | 'searching' | 'awaiting-variant-selection' | 'downloading' | 'done' | 'cancelled' | 'error';

/** The version that is to be downloaded. It is kept whole: a later search may give its id to another song. */
export interface VariantPick {
  poolSlug: string;
  variant: PoolSearchVariant;
}

/**
 * The search and the download have separate statuses but share `failure`, so the later report of
 * either replaces it.
 */
export interface BulkTrack {
  searchStatus: BulkSearchStatus;
  pick: VariantPick | null;
  downloadStatus: BulkDownloadStatus;
  /** Why the last search or download failed. */
  failure?: Failure;
}

interface BulkJob {
  status: BulkStatus;
  /**
   * Keeps the order in which the wishes were given, which `perTrack` cannot: an object lists
   * whole-number keys in ascending order. Dropping a track leaves its id here.
   */
  itemIds: number[];
  /** By the id of the wish. */
  perTrack: Record<number, BulkTrack>;
  searchedCount: number;
  downloadedCount: number;
  /**
   * An ISO time that is kept when a job is continued, until the job is cleared.
   */
  startedAt: string | null;
  finishedAt: string | null;
}

export interface BulkJobSlice {
  /** The search and download of many wanted tracks at once. */
  wishlistBulkJob: BulkJob;

  /** Goes on with what an earlier job has for these wishes: what is picked, downloading or downloaded stays so. */
  startBulkJob(itemIds: number[]): void;
  setBulkStatus(status: BulkStatus): void;
  setBulkTrackSearchStatus(id: number, status: BulkSearchStatus, failure?: Failure): void;
  setBulkTrackVariantPick(id: number, pick: VariantPick | null): void;
  setBulkTrackDownloadStatus(id: number, status: BulkDownloadStatus, failure?: Failure): void;
  incrementBulkSearchedCount(): void;
  incrementBulkDownloadedCount(): void;
  resetBulkDownloadedCount(): void;
  /** A download that is under way keeps its entry. */
  dropBulkTrack(id: number): void;
  clearBulkJob(): void;
}

/**
 * Names every field, because clearing merges this into the current job: a field left out would
 * keep its old value.
 */
const IDLE_JOB: BulkJob = {
  status: 'idle',
  itemIds: [],
  perTrack: {},
  searchedCount: 0,
  downloadedCount: 0,
  startedAt: null,
  finishedAt: null,
};

/**
 * Shared by all new entries. That works because an entry is copied and not changed in place.
 */
const NEW_TRACK: BulkTrack = { searchStatus: 'pending', pick: null, downloadStatus: 'idle' };

/**
 * A search that failed counts as searched too, since it is over.
 */
export const isSearched = ({ searchStatus }: BulkTrack) => searchStatus !== 'pending' && searchStatus !== 'searching';

const isUnderWay = ({ downloadStatus }: BulkTrack) => downloadStatus === 'queued' || downloadStatus === 'downloading';

export const createBulkJobSlice: Slice<BulkJobSlice> = (set, get) => {
  const change = (part: Partial<BulkJob>) =>
    set(({ wishlistBulkJob }) => ({ wishlistBulkJob: { ...wishlistBulkJob, ...part } }));
  const changeTrack = (id: number, part: Partial<BulkTrack>) => {
    const { perTrack } = get().wishlistBulkJob;
    // An id without an entry is ignored, so a late report cannot bring back a track that was
    // dropped.
    if (perTrack[id]) change({ perTrack: { ...perTrack, [id]: { ...perTrack[id], ...part } } });
  };

  return {
    wishlistBulkJob: IDLE_JOB,

    // Say wish 1 is picked and downloaded, and wish 2 was searched without a match. Starting with
    // [1, 2, 3] keeps the entry of 1 and gives 2 and 3 new ones, so both counts begin at 1.
    // Entries of wishes that are not in the new list are left out.
    startBulkJob: (itemIds) => {
      const { perTrack: earlier, startedAt } = get().wishlistBulkJob;
      const tracks = itemIds.map((id) => {
        const track = earlier[id];
        return track && (track.pick || track.downloadStatus !== 'idle') ? track : NEW_TRACK;
      });
      change({
        status: 'searching',
        itemIds: [...itemIds],
        perTrack: Object.fromEntries(itemIds.map((id, place) => [id, tracks[place] ?? NEW_TRACK])),
        searchedCount: tracks.filter(isSearched).length,
        downloadedCount: tracks.filter(({ downloadStatus }) => downloadStatus === 'done').length,
        startedAt: startedAt ?? new Date().toISOString(),
        finishedAt: null,
      });
    },

    setBulkStatus: (status) => {
      const isOver = status === 'done' || status === 'cancelled' || status === 'error';
      // Only a status that ends the job sets the time; the others leave `finishedAt` as it is.
      change({ status, ...(isOver && { finishedAt: new Date().toISOString() }) });
    },
    // Without a `failure` the earlier one is overwritten with undefined, so a new attempt clears
    // the old reason.
    setBulkTrackSearchStatus: (id, searchStatus, failure) => changeTrack(id, { searchStatus, failure }),
    // What was downloaded was another version, or the same that the user wants once more.
    setBulkTrackVariantPick: (id, pick) => changeTrack(id, { pick, downloadStatus: 'idle', failure: undefined }),
    setBulkTrackDownloadStatus: (id, downloadStatus, failure) => changeTrack(id, { downloadStatus, failure }),
    // Reads the job afresh at each call, so tracks that finish right after one another are all
    // counted.
    incrementBulkSearchedCount: () => change({ searchedCount: get().wishlistBulkJob.searchedCount + 1 }),
    incrementBulkDownloadedCount: () => change({ downloadedCount: get().wishlistBulkJob.downloadedCount + 1 }),
    // Only the number goes back to 0; the download status of each track stays.
    resetBulkDownloadedCount: () => change({ downloadedCount: 0 }),

    dropBulkTrack: (id) => {
      // Splits off the one entry and leaves the rest as a new object. The counts are not lowered.
      const { [id]: track, ...others } = get().wishlistBulkJob.perTrack;
      if (!track) return;
      if (!isUnderWay(track)) change({ perTrack: others });
      else {
        console.warn(
          `[useDjPoolStore] clearWishlistDownload skipped bulk-job perTrack drop for item ${id} — download is in flight`,
        );
      }
    },
    // Unlike dropping a single track, this also removes entries whose download is under way. What
    // is reported for them later finds no entry and changes nothing there.
    clearBulkJob: () => change(IDLE_JOB),
  };
};
