import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { productName, version } from '../package.json';
import { createChromiumShell } from '../platform/chromium';
import { desktopShell, installDesktopShell, type ShellWindow } from '../platform/desktop-shell';
import { mountLocalServices } from './accounts/local-services';
import { builtFile } from './built-file';
import { startDatabase } from './database/start-up';
import { DebugBridge } from './debug-bridge/debug-bridge';
import { startCrashReporter } from './diagnostics/crash-reporter';
import { logger } from './logger';
import { quitSteps } from './quit-steps';
import { isPackaged, launcher } from './release';
import { registerRequestGroups } from './request-groups';
import { ServiceManager } from './service-manager';
import { createWindow } from './shell/create-window';
import { startEventLoopLagMonitor } from './shell/event-loop-lag';
import { bringMainWindowForward, getMainWindow } from './shell/main-window';
import { setupApplicationMenu } from './shell/menu';
import { createLocalServer } from './shell/page-server';
import { becomeOnlyInstance, loadEnvironmentFile, prepareProcess } from './shell/prepare';
import { runQuitSteps } from './shell/quit';
import { mountSchemeRequests } from './shell/scheme';
import { setupShellHandlers } from './shell/shell-requests';
import { StartupHandshake } from './shell/startup-handshake';
import { installation } from './shell/updates/configure-updater';
import { startupSteps } from './startup-steps';

loadEnvironmentFile();
const pages = await createLocalServer();
installDesktopShell(
  createChromiumShell({
    appName: productName,
    appVersion: version,
    isPackaged,
    launcher: isPackaged ? launcher : undefined,
    pages,
    bridgeScript: builtFile('bridge.js'),
    pageScript: builtFile('shell-page.js'),
  }),
);
prepareProcess();
if (!(await becomeOnlyInstance())) process.exit();
mountLocalServices(pages, desktopShell().process.userDataFolder);
mountSchemeRequests(pages, {
  previewPools: () => [],
  djCityPreviewHost: import.meta.env.VITE_DJCITY_PREVIEW_HOST,
});
await desktopShell().process.whenReady();
try {
  await start();
} catch (error) {
  await giveUp(error);
}

/** The window opens on its splash page. The application's page follows when everybody who answers it is there. */
async function start(): Promise<void> {
  await logger.initialize();
  startEventLoopLagMonitor();
  startCrashReporter();
  if (!process.env.DEV_RENDERER_URL) pages.pagesFolder = findPages();
  const [window, services] = await Promise.all([createWindow(), startServices()]);
  const startup = new StartupHandshake(startupSteps(services));
  setupShellHandlers(startup);
  registerRequestGroups(services);
  setupApplicationMenu(services.updater);
  prepareQuit(services, startup);

  await showApplication(window, startup);
  reopenWhenAsked(startup);
  startup.armTimeout();
  logger.startup('🎉 Application initialization complete and ready!');
  logger.startup('⏳ Waiting for renderer ready signal to start library scan and volume monitoring...');
  if (isPackaged) await installation.confirm(version);
  else if (process.env.DEV_RENDERER_URL) startDebugBridge(window);
}

/** The window's built files. A development run takes them from the address in `DEV_RENDERER_URL` instead. */
function findPages(): string {
  const folder = join(import.meta.dirname, '..', 'build');
  if (!existsSync(join(folder, 'index.html'))) throw new Error(`Index.html not found at: ${folder}`);
  return folder;
}

async function startServices(): Promise<ServiceManager> {
  await startDatabase();
  const services = ServiceManager.initialize();
  services.folders.removeNestedFolders();
  return services;
}

async function showApplication(window: ShellWindow, startup: StartupHandshake): Promise<void> {
  window.on('navigate', () => startup.pageLoads());
  await window.load(pages.pageOrigin);
}

/** On macOS the application outlives its window. There and at a second start the user wants to see it again. */
function reopenWhenAsked(startup: StartupHandshake): void {
  const reopen = async () => {
    if (getMainWindow()) await bringMainWindowForward();
    else await showApplication(await createWindow(), startup);
  };
  desktopShell().process.onActivate(reopen);
  desktopShell().process.onSecondInstance(reopen);
}

function startDebugBridge(window: ShellWindow): void {
  const bridge = new DebugBridge(window);
  desktopShell().process.onBeforeQuit(() => bridge.stop());
}

function prepareQuit(services: ServiceManager, startup: StartupHandshake): void {
  desktopShell().process.onBeforeQuit(() => startup.stop());
  desktopShell().process.onWillQuit(() => runQuitSteps(quitSteps(services)));
}

async function giveUp(error: unknown): Promise<void> {
  logger.fatal('Failed to initialize application', error);
  logger.startup(`Log files are located at: ${logger.getLogDir()}`);
  const reason = error instanceof Error ? error.message : String(error);
  await desktopShell().dialogs.showError(
    'Harbenlow could not start',
    `${reason}\n\nWhat happened is in the logs: ${logger.getLogDir()}`,
  );
  desktopShell().process.quit();
}
