import { join, resolve } from 'node:path';
import { loadEnvFile } from 'node:process';
import { setFlagsFromString } from 'node:v8';
import { desktopShell } from '../../platform/desktop-shell';
import { handleFatalCrash } from '../diagnostics/fatal-crash';
import { loggableAddress } from '../loggable-address';
import { logger } from '../logger';
import { findDeepLink, handleDeepLink } from './deep-links';

/** Settings for a run may stand in a file beside the application's folder. */
export function loadEnvironmentFile(): void {
  try {
    loadEnvFile(join(import.meta.dirname, '..', '..', 'environments', '.env'));
  } catch {
    // Most runs have none, and none is needed.
  }
}

/** A release on Windows gets them in this way: see `tools/package/start-hidden.cjs`. */
export function takeArguments(): void {
  const { HARBENLOW_ARGUMENTS: given } = process.env;
  if (given) process.argv.push(...JSON.parse(given));
  // What this process starts has others.
  delete process.env.HARBENLOW_ARGUMENTS;
}

/** What has to stand before anything else runs: where the user's files are, and who hears of a failure. */
export function prepareProcess(): void {
  // As for the window's page. It holds for the threads as well.
  setFlagsFromString('--heap-growing-percent=50');
  const shell = desktopShell().process;
  const folder = process.env.HARBENLOW_USER_DATA;
  if (folder && !shell.isPackaged) shell.userDataFolder = resolve(folder);

  // A terminal can be closed before us. What it would have shown is in the log.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => undefined);
  process.on('uncaughtException', (error) => handleFatalCrash('uncaughtException', error));
  process.on('unhandledRejection', (reason) => handleFatalCrash('unhandledRejection', reason));

  console.log(`Harbenlow ${shell.appVersion} on Node.js ${process.versions.node}, ${process.platform} ${process.arch}`);
  shell.registerLinkScheme('harbenlow');
  console.log('🔗 [DEEP LINK] Protocol handler registered for harbenlow://');
}

/**
 * One process at a time works on a data folder. A second start hands its link to the first and ends. Links wait until
 * the window can follow them, also the one that started the application.
 */
export async function becomeOnlyInstance(): Promise<boolean> {
  const shell = desktopShell().process;
  const followLink = (commandLine: string[]) => {
    const link = findDeepLink(commandLine);
    if (!link) return;
    logger.info(`🔗 [DEEP LINK] Found URL in command line: ${loggableAddress(link)}`);
    handleDeepLink(link);
  };
  shell.onSecondInstance((commandLine) => {
    logger.info('🔗 [DEEP LINK] Second instance detected, checking for deep link...');
    followLink(commandLine);
  });
  if (!(await shell.requestSingleInstanceLock())) {
    console.log('🔗 [DEEP LINK] Another instance is running, quitting...');
    return false;
  }
  followLink(process.argv);
  return true;
}

/** From here on the log is a file too, which begins with what a reader of it must know. */
export async function openLog(): Promise<void> {
  await logger.initialize();
  const { engineName, userDataFolder } = desktopShell().process;
  logger.startup('✅ Logger initialized - logs will appear in both console and file');
  logger.startup(`The shell is ready: ${engineName}`);
  logger.startup(`App path: ${process.execPath}`);
  logger.startup(`User data: ${userDataFolder}`);
}
