import { desktopShell } from '../platform/desktop-shell';
import { startDatabase } from './database/start-up';
import { logger } from './logger';
import { registerRequestGroups } from './request-groups';
import { ServiceManager } from './service-manager';
import { setupShellHandlers } from './shell/shell-requests';

setupShellHandlers();
await desktopShell().process.whenReady();
try {
  await start();
} catch (error) {
  logger.fatal('Failed to initialize application', error);
  desktopShell().process.quit();
}

async function start(): Promise<void> {
  await logger.initialize();
  await startDatabase();
  const services = ServiceManager.initialize();
  registerRequestGroups(services);
}
