/*
 * Finds an installed browser by building a list of possible paths for the platform and taking the
 * first that may be executed. A path set in the environment replaces that list entirely, so a
 * wrong one leads to an error and not to another browser.
 */
import { accessSync, constants } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';

/**
 * In order of preference, as are the two lists below.
 */
const COMMANDS = ['google-chrome', 'google-chrome-stable', 'chromium', 'chromium-browser', 'microsoft-edge'];

const MAC_PROGRAMS = [
  'Google Chrome.app/Contents/MacOS/Google Chrome',
  'Chromium.app/Contents/MacOS/Chromium',
  'Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
];

const WINDOWS_PROGRAMS = [
  'Google/Chrome/Application/chrome.exe',
  'Chromium/Application/chrome.exe',
  'Microsoft/Edge/Application/msedge.exe',
];

/** The browser whose engine shows the application: the one that `HARBENLOW_BROWSER` names, else the first found. */
export function findBrowser(environment: NodeJS.ProcessEnv = process.env, platform = process.platform): string {
  const wanted = environment.HARBENLOW_BROWSER;
  const found = wanted ? [wanted] : candidates(environment, platform);
  const browser = found.find(isProgram);
  if (browser) return browser;
  throw new Error(
    wanted
      ? `HARBENLOW_BROWSER names no program: ${wanted}`
      : 'Harbenlow needs Google Chrome, Microsoft Edge or Chromium: please install one of them.',
  );
}

function candidates(environment: NodeJS.ProcessEnv, platform: NodeJS.Platform): string[] {
  if (platform === 'darwin') return combine(['/Applications', join(homedir(), 'Applications')], MAC_PROGRAMS);
  if (platform === 'win32') {
    const { PROGRAMFILES, LOCALAPPDATA } = environment;
    return combine([PROGRAMFILES, environment['PROGRAMFILES(X86)'], LOCALAPPDATA], WINDOWS_PROGRAMS);
  }
  return combine((environment.PATH ?? '').split(delimiter), COMMANDS);
}

function combine(folders: (string | undefined)[], names: string[]): string[] {
  // Names come before folders: with the folders /a and /b, /b/google-chrome is tried before
  // /a/chromium. Folders that are unset or empty are dropped, since joining an empty one would
  // give a path relative to the working directory.
  return names.flatMap((name) => folders.flatMap((folder) => (folder ? [join(folder, name)] : [])));
}

/**
 * On Windows, X_OK tests no more than whether the path exists.
 */
export function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
