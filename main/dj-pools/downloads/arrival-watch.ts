import type { VariantDownloadRequest } from '../../../common/dj-pools';
import { Refusal } from '../../../common/refusal';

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

/** Runs a download, and ends it when it does not begin in time or nothing more of it arrives. */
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
  let most = -1;
  const onProgress = (progress: ArrivalProgress) => {
    if (progress.received > most) endAfter(STALL_TIMEOUT_MS, 'download-stalled');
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
