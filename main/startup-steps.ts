import type { ServiceManager } from './service-manager';
import type { StartupSteps } from './shell/startup-orchestrator';
import { checksOnStartup } from './shell/updates/configure-updater';

/** What each step of the start-up does. The sequence passes over a step that nothing stands for here. */
export function startupSteps({ updater }: ServiceManager): StartupSteps {
  return {
    checkForUpdates: updater && checksOnStartup() ? () => updater.checkOnStartup() : undefined,
  };
}
