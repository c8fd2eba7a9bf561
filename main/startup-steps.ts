import type { ServiceManager } from './service-manager';
import type { StartupSteps } from './shell/startup-orchestrator';

/** What each step of the start-up does. The sequence passes over a step that nothing stands for here. */
export function startupSteps(_services: ServiceManager): StartupSteps {
  return {};
}
