import type { ServiceManager } from './service-manager';
import type { StartupSteps } from './shell/startup-orchestrator';
import { checksOnStartup } from './shell/updates/configure-updater';

/** What each step of the start-up does. The sequence passes over a step that nothing stands for here. */
export function startupSteps({ updater, deletion }: ServiceManager): StartupSteps {
  const { deletedFiles, pendingDeletions, reconciliation } = deletion;
  return {
    checkForUpdates: updater && checksOnStartup() ? () => updater.checkOnStartup() : undefined,
    async awaitReconciliation() {
      deletedFiles.openMirror();
      await reconciliation.runOnStartup();
    },
    processPendingDeletions: () => pendingDeletions.processAccessible(),
    startPeriodicReconciliation: () => reconciliation.startPeriodicReconciliation(),
  };
}
