import { statfs } from 'node:fs/promises';
import type { VariantDownloadRequest } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';
import { inBackground } from '../../in-background';

/** Where a download arrives, and who wants to know how far it is. */
export interface Arrival {
  folder: string;
  signal: AbortSignal;
  onProgress(progress: ArrivalProgress): void;
}

export interface ArrivalProgress {
  received: number;
  total: number | null;
}

const START_TIMEOUT_MS = 60_000;
const STALL_TIMEOUT_MS = 60_000;
/** The library goes on writing meanwhile. */
const LEAST_ROOM = 200_000_000;

/**
 * Runs a download, and ends it when it does not begin in time, when nothing more of it arrives, or when it would fill the
 * drive: a site may send without end.
 */
export async function watchArrival<File>(
  { slug, variantId }: Pick<VariantDownloadRequest, 'slug' | 'variantId'>,
  arrival: Arrival,
  download: (arrival: Arrival) => Promise<File>,
): Promise<File> {
  const limit = new AbortController();
  let timer: NodeJS.Timeout | undefined;
  const endAfter = (ms: number, reason: 'download-not-started' | 'download-stalled') => {
    clearTimeout(timer);
    timer = setTimeout(() => limit.abort(new Refusal(reason, { ms, slug, variant: variantId })), ms);
  };
  const keepRoom = async ({ received, total }: ArrivalProgress) => {
    const { bavail, bsize } = await statfs(arrival.folder);
    if (bavail * bsize < LEAST_ROOM + Math.max(0, (total ?? 0) - received)) limit.abort(new Refusal('disk-full'));
  };
  let most = -1;
  const onProgress = (progress: ArrivalProgress) => {
    if (progress.received > most) {
      endAfter(STALL_TIMEOUT_MS, 'download-stalled');
      inBackground('looking for room on a drive', () => keepRoom(progress));
    }
    most = Math.max(most, progress.received);
    arrival.onProgress(progress);
  };
  endAfter(START_TIMEOUT_MS, 'download-not-started');
  try {
    return await download({ ...arrival, signal: AbortSignal.any([arrival.signal, limit.signal]), onProgress });
  } finally {
    clearTimeout(timer);
  }
}
