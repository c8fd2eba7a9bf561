import { logger } from './logger';
import type { ServiceManager } from './service-manager';

interface RequestGroup {
  name: string;
  setUp(services: ServiceManager): void;
}

/** Who answers the window's requests: one line a feature, registered in this order before the page is loaded. */
const requestGroups: RequestGroup[] = [];

export function registerRequestGroups(services: ServiceManager): void {
  for (const { name, setUp } of requestGroups) {
    setUp(services);
    logger.startup(`${name} IPC handlers setup complete`);
  }
}
