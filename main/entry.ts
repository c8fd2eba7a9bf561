/*
 * Starts the main process, from the environment to a window that shows the application's page. The
 * top level prepares what has to exist before the platform is ready, and `start` then opens the
 * window and the services side by side and connects them. The one `pages` server is shared by the
 * shell, the local services, the scheme requests and the page. An error on the way ends in
 * `giveUpStart`, unless the application is already quitting.
 */
import { productName, version } from '../package.json';
import { createChromiumShell } from '../platform/chromium';
import { desktopShell, installDesktopShell } from '../platform/desktop-shell';
import { mountLocalServices } from './accounts/local-services';
import { builtFile } from './built-file';
import { startDatabase } from './database/start-up';
import { startDebugBridge } from './debug-bridge/debug-bridge';
import { startCrashReporter } from './diagnostics/crash-reporter';
import { inBackground } from './in-background';
import { logger } from './logger';
import { quitSteps } from './quit-steps';
import { isPackaged, launcher } from './release';
import { mountSchemeRequests } from './scheme';
import { ServiceManager } from './service-manager';
import { ApplicationPage } from './shell/application-page';
import { createWindow } from './shell/create-window';
import { startEventLoopLagMonitor } from './shell/event-loop-lag';
import { giveUpStart } from './shell/failed-start';
import { setupApplicationMenu } from './shell/menu';
import { createLocalServer } from './shell/page-server';
import { becomeOnlyInstance, loadEnvironmentFile, openLog, prepareProcess, takeArguments } from './shell/prepare';
import { runQuitSteps } from './shell/quit';
import { setupShellHandlers } from './shell/shell-requests';
import { StartupHandshake } from './shell/startup-handshake';
import { installation } from './shell/updates/configure-updater';
import { startupSteps } from './startup-steps';

// The imported modules have all been evaluated by now, so only code that reads the environment
// later can see what this loads.
loadEnvironmentFile();
takeArguments();
const pages = await createLocalServer();
// Every call of `desktopShell()` below relies on this having run.
installDesktopShell(
  createChromiumShell({
    appName: productName,
    appVersion: version,
    isPackaged,
    launcher: isPackaged ? launcher : undefined,
    icon: isPackaged ? builtFile('assets/icons/harbenlow.png') : undefined,
    pages,
    bridgeScript: builtFile('bridge.js'),
    pageScript: builtFile('shell-page.js'),
  }),
);
prepareProcess();
// Registered before `start`, so it is in place even when the start fails.
if (isPackaged) desktopShell().process.onWillQuit(() => installation.endTrial());
try {
  if (!(await becomeOnlyInstance())) process.exit();
  await desktopShell().process.whenReady();
  await start();
} catch (error) {
  // A start that breaks off because the application is quitting is not reported.
  if (!desktopShell().process.isQuitting) await giveUpStart(error);
}

/** The window opens on its splash page. The application's page follows when everybody who answers it is there. */
async function start(): Promise<void> {
  await openLog();
  startEventLoopLagMonitor();
  startCrashReporter();
  const starting = [createWindow(), startServices()] as const;
  // The window is waited for even when the library does not open: it is where the user is told.
  await Promise.allSettled(starting);
  // Both have settled by now, so this either unpacks them or throws. If both failed, the error of
  // the window is thrown, as it stands first.
  const [window, services] = await Promise.all(starting);
  const startup = new StartupHandshake(startupSteps(services));
  setupShellHandlers(startup);
  // The handlers are set up before the page is shown, so that its first requests find an answer.
  services.setupHandlers();
  setupApplicationMenu(services.updates.updater);
  prepareQuit(services, startup);
  mountLocalServices(pages, desktopShell().process.userDataFolder);
  mountSchemeRequests(pages, {
    previewPools: () => services.djPools.previewPools(),
    djCityPreviewHost: import.meta.env.VITE_DJCITY_PREVIEW_HOST,
  });

  const page = new ApplicationPage(pages, startup);
  await page.show(window);
  page.reopenWhenAsked();
  // Armed only after the page is shown, so the time that opening takes does not count.
  startup.armTimeout();
  logger.startup('🎉 Application initialization complete and ready!');
  logger.startup('⏳ Waiting for renderer ready signal to start library scan and volume monitoring...');
  // Reached only when every step above has succeeded: a version whose start fails is never
  // confirmed.
  if (isPackaged) await installation.confirm(version);
  else if (process.env.DEV_RENDERER_URL) startDebugBridge(window);
}

async function startServices(): Promise<ServiceManager> {
  // The services are built only once the database has started.
  await startDatabase();
  const services = ServiceManager.initialize();
  inBackground('cleaning up nested folders', () => services.library.folderService.removeNestedFolders());
  return services;
}

/** The first stage of quitting only asks the window, which may refuse. So everything is stopped in the second. */
function prepareQuit(services: ServiceManager, startup: StartupHandshake): void {
  // The handshake stops first, and the quit steps are put together only when quitting begins.
  desktopShell().process.onWillQuit(async () => {
    startup.stop();
    await runQuitSteps(quitSteps(services));
  });
}
