import { isMainThread } from 'node:worker_threads';

/** A notable event of the main process, kept for the case that something fails soon after. */
export interface Breadcrumb {
  timestamp: string;
  category: string;
  message: string;
  data?: Record<string, unknown>;
}

const RING_SIZE = 200;
const DATA_LIMIT = 1024;
const PREVIEW_LENGTH = 960;

const ring: Breadcrumb[] = [];

if (!isMainThread) {
  console.warn(
    '[breadcrumbs] imported from a worker thread — entries added here will not appear in the main process diagnostic dump.',
  );
}

export function addBreadcrumb(category: string, message: string, data?: Record<string, unknown>): void {
  ring.push({ timestamp: new Date().toISOString(), category, message, data: truncateData(data) });
  if (ring.length > RING_SIZE) ring.shift();
}

/** The newest ones, oldest first. */
export function getRecentBreadcrumbs(count = RING_SIZE): Breadcrumb[] {
  return count > 0 ? ring.slice(-count) : [];
}

/** Large data is cut once, here, so that no report has to carry it. */
function truncateData(data?: Record<string, unknown>): Record<string, unknown> | undefined {
  if (!data) return undefined;
  try {
    const json = JSON.stringify(data);
    const size = Buffer.byteLength(json);
    if (size <= DATA_LIMIT) return data;
    return { _truncated: true, _originalBytes: size, preview: `${json.slice(0, PREVIEW_LENGTH)}…` };
  } catch {
    return { _unserializable: true };
  }
}
