import type { ServiceManager } from './service-manager';
import type { StartupSteps } from './shell/startup-orchestrator';
import { checksOnStartup } from './shell/updates/configure-updater';

/** What each step of the start-up does. The sequence passes over a step that nothing stands for here. */
export function startupSteps(services: ServiceManager): StartupSteps {
  const { updater, deletion, folders, libraryScan, metadataScanner, volumeAutoRescan, volumeDetection } = services;
  const { deletedFiles, pendingDeletions, reconciliation } = deletion;
  return {
    countFolders: () => folders.getAllFolders().length,
    checkForUpdates: updater && checksOnStartup() ? () => updater.checkOnStartup() : undefined,
    async awaitReconciliation() {
      // What the library knows of the drives dates from the last start.
      await volumeDetection.checkVolumesNow();
      deletedFiles.openMirror();
      await reconciliation.runOnStartup();
    },
    processPendingDeletions: () => pendingDeletions.processAccessible(),
    scanLibrary: (options) => libraryScan.startLibraryScan([], options),
    startVolumeMonitoring: () => volumeAutoRescan.startMonitoring(),
    startPeriodicReconciliation: () => reconciliation.startPeriodicReconciliation(),
    backfillSecondaryMetadata: () => metadataScanner.runSecondaryMetadataBackfill(),
  };
}
