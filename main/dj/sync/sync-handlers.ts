/*
 * Connects the requests of the window to the sync service and to the search for program locations.
 * Each handler either describes what was found, starts a sync or reports its status. A failed sync
 * is answered with an empty result of the usual shape that carries the error, so the window can
 * treat both outcomes alike. Progress travels the other way, on a channel named after the program
 * it concerns.
 */
import type { DjProgramSlug, DjSyncProgress } from '../../../common/dj';
import type { DjAppLocations, DjAppSyncResult, DjSyncStatusInfo } from '../../../common/dj-sync';
import type { Failure } from '../../../common/failures';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { handleWithAuth, unsuccessful } from '../../shell/requests';
import { createEmptyAggregatedResult } from './aggregated-result';
import type { DjSyncService } from './dj-sync-service';
import type { ProgramLocations } from './program-locations';
import { emptyResult } from './sync-report';

interface SyncServices {
  sync: DjSyncService;
  locations: ProgramLocations;
}

export function setupSyncHandlers({ sync, locations }: SyncServices): void {
  sync.setProgressCallback(sendProgress);

  handleWithAuth('dj:serato:detect', () => locations.detectSeratoVolumes());
  handleWithAuth('dj:virtualdj:detect', () => describe(locations, 'virtualdj'));
  handleWithAuth('dj:djay:detect', () => describe(locations, 'djay'));

  handleWithAuth(
    'dj:serato:sync',
    async () => {
      logger.info('DJ_SERATO_SYNC: Starting full sync');
      // The results by program are left out of this answer. The status requests of VirtualDJ and
      // djay take theirs from the service's last result instead.
      const { appResults: _appResults, ...result } = await sync.runFullSync();
      return result;
    },
    { toFailedAnswer: ({ error }) => ({ ...createEmptyAggregatedResult(), errors: [error] }) },
  );
  // Returns the handler without running it, so nothing starts until the request arrives. The slug
  // virtualdj logs as DJ_VIRTUALDJ_SYNC.
  const syncProgram = (slug: DjProgramSlug, name: string) => () => {
    logger.info(`DJ_${slug.toUpperCase()}_SYNC: Starting ${name} sync`);
    return sync.syncProgram(slug, sendProgress);
  };
  const failed = (slug: DjProgramSlug) => ({
    toFailedAnswer: ({ error }: Failure) => ({ ...emptyResult(slug), errors: [error] }),
  });
  handleWithAuth('dj:virtualdj:sync', syncProgram('virtualdj', 'VirtualDJ'), failed('virtualdj'));
  handleWithAuth('dj:djay:sync', syncProgram('djay', 'djay Pro'), failed('djay'));

  handleWithAuth('dj:serato:sync-status', () => statusOf(sync, 'serato', sync.getStatus().lastSyncResult));
  handleWithAuth('dj:virtualdj:sync-status', () => programStatus(sync, 'virtualdj'));
  handleWithAuth('dj:djay:sync-status', () => programStatus(sync, 'djay'));

  handleWithAuth(
    'dj:track:sync-single',
    async (_request, { trackId, filePath }) => {
      logger.info(`DJ_TRACK_SYNC_SINGLE: Syncing track ${trackId} from ${filePath}`);
      return { ...(await sync.syncSingleTrack(trackId, filePath)), trackId };
    },
    {
      toFailedAnswer: (failure, { trackId }) => {
        return { ...unsuccessful(failure), trackId, appsWithData: [], cuePointsImported: 0, loopsImported: 0 };
      },
    },
  );
}

function sendProgress(progress: DjSyncProgress): void {
  // The channel follows the progress itself: a run over all programs moves from
  // dj:serato:sync-progress to dj:virtualdj:sync-progress as it goes on.
  sendToMainWindow(`dj:${progress.djApp}:sync-progress`, progress);
}

async function describe(locations: ProgramLocations, slug: 'virtualdj' | 'djay'): Promise<DjAppLocations> {
  // The slug is dropped because the caller asked for it by name.
  const found = (await locations.find(slug)).map(({ slug: _slug, ...location }) => location);
  return { found: found.length > 0, locations: found };
}

function programStatus(sync: DjSyncService, slug: DjProgramSlug): DjSyncStatusInfo<DjAppSyncResult> {
  // Null both before the first sync and when the last one had no result for this program.
  return statusOf(sync, slug, sync.getStatus().lastSyncResult?.appResults[slug] ?? null);
}

function statusOf<Result>(
  sync: DjSyncService,
  slug: DjProgramSlug,
  lastSyncResult: Result | null,
): DjSyncStatusInfo<Result> {
  // Whether a sync runs and when the last one ended is shared by all programs. Progress is not:
  // while VirtualDJ is being read, djay gets isRunning true with currentProgress null.
  const { isRunning, lastSyncAt, currentProgress } = sync.getStatus();
  return {
    isRunning,
    lastSyncAt: lastSyncAt?.toISOString() ?? null,
    lastSyncResult,
    currentProgress: currentProgress?.djApp === slug ? currentProgress : null,
  };
}
