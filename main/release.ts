import { dirname, join } from 'node:path';

/** The folder of this version: its build, its packages and, in a release, the Node program that runs it. */
export const versionFolder = join(import.meta.dirname, '..', '..');

/** Whether the user has a release of the application, and not its sources. */
export const isPackaged = dirname(process.execPath) === versionFolder;

/** The folder into which the user unpacked the release. This version lies in it among its versions. */
export const releaseFolder = join(versionFolder, '..', '..');

/** What the user starts. It chooses the version. */
export const launcher = join(releaseFolder, process.platform === 'win32' ? 'Harbenlow.cmd' : 'Harbenlow');
