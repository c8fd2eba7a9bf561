import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { loadEnvFile } from 'node:process';
import { desktopShell } from '../../platform/desktop-shell';
import { handleFatalCrash } from '../diagnostics/fatal-crash';
import { findDeepLink, handleDeepLink } from './deep-links';

/** Settings for a run may stand in a file beside the application's folder. */
export function loadEnvironmentFile(): void {
  const file = join(import.meta.dirname, '..', '..', 'environments', '.env');
  if (existsSync(file)) loadEnvFile(file);
}

/** What has to stand before anything else runs: where the user's files are, and who hears of a failure. */
export function prepareProcess(): void {
  const shell = desktopShell().process;
  const folder = process.env.HARBENLOW_USER_DATA;
  if (folder && !shell.isPackaged) shell.userDataFolder = resolve(folder);

  // A terminal can be closed before us. What it would have shown is in the log.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => undefined);
  process.on('uncaughtException', (error) => handleFatalCrash('uncaughtException', error));
  process.on('unhandledRejection', (reason) => handleFatalCrash('unhandledRejection', reason));

  console.log(`Harbenlow ${shell.appVersion} on Node.js ${process.versions.node}, ${process.platform} ${process.arch}`);
  shell.registerLinkScheme('harbenlow');
}

/**
 * One process at a time works on a data folder. A second start hands its link to the first and ends. Links wait until
 * the window can follow them, also the one that started the application.
 */
export async function becomeOnlyInstance(): Promise<boolean> {
  const shell = desktopShell().process;
  const followLink = (commandLine: string[]) => {
    const link = findDeepLink(commandLine);
    if (link) handleDeepLink(link);
  };
  shell.onSecondInstance(followLink);
  if (!(await shell.requestSingleInstanceLock())) {
    console.log('🔗 [DEEP LINK] Another instance is running, quitting...');
    return false;
  }
  followLink(process.argv);
  return true;
}
