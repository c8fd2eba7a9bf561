/*
 * Downloads the picked versions and reports each step to the store, which the dialog and its rows
 * read. The picks are grouped by pool; the groups run in parallel and each works through its own
 * songs in order. The abort signal is looked at between songs, not within one.
 */
import { failureOf } from '../../../common/failures';
import type { WishlistItem } from '../../../common/wishlist';
import { downloadVariant } from '../../dj-pools/download-variant';
import { connectedPoolsOf } from '../../dj-pools/pool-state';
import type { VariantPick } from '../../dj-pools/store/bulk-job-slice';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { variantKey } from '../../dj-pools/track-downloads';

interface PickedItem extends VariantPick {
  item: WishlistItem;
}

export interface BulkDownloadResult {
  picked: number;
  done: number;
  failed: number;
}

const { getState } = useDjPoolStore;

/** What is still to be downloaded: what was downloaded before is passed over until the user picks anew. */
export function picksToDownload(items: readonly WishlistItem[]): PickedItem[] {
  const { perTrack } = getState().wishlistBulkJob;
  return items.flatMap((item) => {
    // A wish the job does not know yields neither pick nor status and so is left out.
    const { pick, downloadStatus } = perTrack[item.id] ?? {};
    return pick && downloadStatus !== 'done' ? { item, ...pick } : [];
  });
}

/** Downloads from all pools side by side, from each one song after the other. A song that fails stops no other. */
export async function runBulkDownload(picks: PickedItem[], signal: AbortSignal): Promise<BulkDownloadResult> {
  const { setBulkStatus, setBulkTrackDownloadStatus, resetBulkDownloadedCount } = getState();
  setBulkStatus('downloading');
  // The count drives the progress bar and would otherwise go on from an earlier run.
  resetBulkDownloadedCount();
  for (const { item } of picks) setBulkTrackDownloadStatus(item.id, 'queued');

  const result = { picked: picks.length, done: 0, failed: 0 };
  const pools = new Set(picks.map(({ poolSlug }) => poolSlug));
  await Promise.all(
    [...pools].map(async (slug) => {
      for (const pick of picks.filter(({ poolSlug }) => poolSlug === slug)) {
        // A stop puts the waiting songs back to idle and counts them neither as done nor as
        // failed: 5 picked and stopped after 2 good ones gives picked 5, done 2, failed 0. The
        // counter is read only after the await, so pools running side by side do not overwrite
        // each other's additions.
        if (signal.aborted) setBulkTrackDownloadStatus(pick.item.id, 'idle');
        else result[(await download(pick)) ? 'done' : 'failed'] += 1;
      }
    }),
  );
  setBulkStatus('done');
  return result;
}

async function download({ item, poolSlug, variant }: PickedItem): Promise<boolean> {
  const { setBulkTrackDownloadStatus, setWishlistDownloadStatus, incrementBulkDownloadedCount } = getState();
  const { id, artist, title } = item;
  // Looked up when the song's turn comes. If the pool is no longer connected, the download is
  // still tried with the slug standing in for its name.
  const pool = connectedPoolsOf(getState()).find(({ slug }) => slug === poolSlug);
  setBulkTrackDownloadStatus(id, 'downloading');
  try {
    await downloadVariant(pool ?? { slug: poolSlug, displayName: poolSlug }, { artist, title }, variant);
    setBulkTrackDownloadStatus(id, 'done');
    // Also marks this exact version as downloaded in the data kept per wish, outside the bulk job.
    setWishlistDownloadStatus(id, variantKey(poolSlug, variant), 'done');
    return true;
  } catch (error) {
    setBulkTrackDownloadStatus(id, 'error', failureOf(error));
    return false;
  } finally {
    // Counts failures too, so the bar reaches its end even if songs fail.
    incrementBulkDownloadedCount();
  }
}
