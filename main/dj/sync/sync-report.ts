import type { DjProgramSlug, DjSyncProgress } from '../../../common/dj';
import type { DjAppSyncResult } from '../../../common/dj-sync';
import type { ReportProgress } from './program-sync';

export type Counts = Partial<Omit<DjSyncProgress, 'djApp' | 'stage' | 'progress' | 'message'>>;

export type SayProgress = (stage: DjSyncProgress['stage'], progress: number, message: string, counts?: Counts) => void;

/** As the messages of a sync call them. */
export const SHORT_NAMES: Record<DjProgramSlug, string> = {
  serato: 'Serato',
  virtualdj: 'VirtualDJ',
  djay: 'djay Pro',
};

/** Serato has crates, the other programs have playlists. */
export function progressOf(djApp: DjProgramSlug, report?: ReportProgress): SayProgress {
  const containers = djApp === 'serato' ? { cratesProcessed: 0 } : { playlistsProcessed: 0 };
  return (stage, progress, message, counts) =>
    report?.({ djApp, stage, progress, tracksProcessed: 0, ...containers, message, ...counts });
}

export function emptyResult(djApp: DjProgramSlug): DjAppSyncResult {
  return {
    tracksFound: 0,
    tracksMatched: 0,
    ...(djApp === 'serato' ? { cratesImported: 0 } : { playlistsImported: 0 }),
    cuePointsImported: 0,
    loopsImported: 0,
    historyEntriesImported: 0,
    duration: 0,
    errors: [],
  };
}

/** How much of a range of percents is done. */
export function share(done: number, total: number, percents: number): number {
  return Math.floor((total === 0 ? 1 : done / total) * percents);
}

/** With the thousands apart, as the user's language writes them. */
export const grouped = (count: number) => count.toLocaleString();

export const seconds = (milliseconds: number) => (milliseconds / 1000).toFixed(1);
