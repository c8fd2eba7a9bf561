import type { DjProgramSlug, DjSyncProgress } from '../../../common/dj';
import type { DjAppLocations, DjAppSyncResult, DjSyncStatusInfo } from '../../../common/dj-sync';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { answer, answerChange } from '../answering';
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

  answer('dj:serato:detect', () => locations.detectSeratoVolumes());
  answer('dj:virtualdj:detect', () => describe(locations, 'virtualdj'));
  answer('dj:djay:detect', () => describe(locations, 'djay'));

  answerChange(
    'dj:serato:sync',
    async () => {
      logger.info('DJ_SERATO_SYNC: Starting full sync');
      const { appResults: _appResults, ...result } = await sync.runFullSync();
      return result;
    },
    (error) => ({ ...createEmptyAggregatedResult(), errors: [error] }),
  );
  const syncProgram = (slug: DjProgramSlug, name: string) => () => {
    logger.info(`DJ_${slug.toUpperCase()}_SYNC: Starting ${name} sync`);
    return sync.syncProgram(slug, sendProgress);
  };
  const failed = (slug: DjProgramSlug) => (error: string) => ({ ...emptyResult(slug), errors: [error] });
  answerChange('dj:virtualdj:sync', syncProgram('virtualdj', 'VirtualDJ'), failed('virtualdj'));
  answerChange('dj:djay:sync', syncProgram('djay', 'djay Pro'), failed('djay'));

  answer('dj:serato:sync-status', () => statusOf(sync, 'serato', sync.getStatus().lastSyncResult));
  answer('dj:virtualdj:sync-status', () => programStatus(sync, 'virtualdj'));
  answer('dj:djay:sync-status', () => programStatus(sync, 'djay'));

  answerChange(
    'dj:track:sync-single',
    async (_request, { trackId, filePath }) => {
      logger.info(`DJ_TRACK_SYNC_SINGLE: Syncing track ${trackId} from ${filePath}`);
      return { ...(await sync.syncSingleTrack(trackId, filePath)), trackId };
    },
    (error, { trackId }) => {
      return { success: false, trackId, appsWithData: [], cuePointsImported: 0, loopsImported: 0, error };
    },
  );
}

function sendProgress(progress: DjSyncProgress): void {
  sendToMainWindow(`dj:${progress.djApp}:sync-progress`, progress);
}

async function describe(locations: ProgramLocations, slug: 'virtualdj' | 'djay'): Promise<DjAppLocations> {
  const found = (await locations.find(slug)).map(({ slug: _slug, ...location }) => location);
  return { found: found.length > 0, locations: found };
}

function programStatus(sync: DjSyncService, slug: DjProgramSlug): DjSyncStatusInfo<DjAppSyncResult> {
  return statusOf(sync, slug, sync.getStatus().lastSyncResult?.appResults[slug] ?? null);
}

function statusOf<Result>(
  sync: DjSyncService,
  slug: DjProgramSlug,
  lastSyncResult: Result | null,
): DjSyncStatusInfo<Result> {
  const { isRunning, lastSyncAt, currentProgress } = sync.getStatus();
  return {
    isRunning,
    lastSyncAt: lastSyncAt?.toISOString() ?? null,
    lastSyncResult,
    currentProgress: currentProgress?.djApp === slug ? currentProgress : null,
  };
}
