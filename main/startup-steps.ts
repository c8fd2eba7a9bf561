import { scanFollowers } from './after-scan';
import type { LibraryServices } from './library/library-services';
import { logger } from './logger';
import type { ServiceManager } from './service-manager';
import { onAuthenticated } from './shell/requests';
import type { StartupSteps } from './shell/startup-orchestrator';
import { checksOnStartup } from './shell/updates/configure-updater';

/** What each step of the start-up does. The sequence passes over a step that nothing stands for here. */
export function startupSteps(services: ServiceManager): StartupSteps {
  const { library, dj } = services;
  const { updater } = services.updates;
  // It goes on beside the steps before its own, and through a reload of the page.
  let firstReconciliation: Promise<void> | undefined;
  onAuthenticated(() => {
    firstReconciliation = reconcileOnStartup(library);
  });
  return {
    ...scanFollowers(services),
    countFolders: () => library.folders.getAllFolders().length,
    ...(updater &&
      checksOnStartup() && {
        checkForUpdates: () => updater.checkOnStartup(),
        offerUpdate: () => updater.checkUnasked(),
      }),
    awaitReconciliation: async () => firstReconciliation,
    processPendingDeletions: () => library.deletion.pendingDeletions.processAccessible(),
    scanLibrary: (options) => library.libraryScan.startLibraryScan([], options),
    startVolumeMonitoring: () => library.volumes.autoRescan.startMonitoring(),
    startPeriodicReconciliation: () => library.deletion.reconciliation.startPeriodicReconciliation(),
    startDjBackgroundSync: () => dj.startInBackground(),
    importDjHistory: () => dj.sync.service.runHistoryImport(),
    backfillSecondaryMetadata: () => library.metadataScanner.runSecondaryMetadataBackfill(),
  };
}

async function reconcileOnStartup({ volumes, deletion }: LibraryServices): Promise<void> {
  logger.info('🔄 [RECONCILIATION] Running initial reconciliation (post-auth)...');
  try {
    // What the library knows of the drives dates from the last start.
    await volumes.detection.checkVolumesNow();
    const { filesChecked, discrepancies } = await deletion.reconcileOnStartup();
    const outcome = `${filesChecked} files checked, ${discrepancies} discrepancies found`;
    logger.info(`🔄 [RECONCILIATION] Startup reconciliation complete: ${outcome}`);
  } catch (error) {
    logger.error('🔄 [RECONCILIATION] Error during startup reconciliation:', error);
  }
}
