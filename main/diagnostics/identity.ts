import { release, type } from 'node:os';
import { version } from '../../package.json';
import { desktopShell } from '../../platform/desktop-shell';
import { safeGetInstallationId } from './installation-id';

let userId: string | undefined;

/** The signed-in user whom reports name from now on; none after a sign-out. */
export function setCrashReporterUser(id?: string): void {
  userId = id;
}

/** What every report says about where it comes from. */
export function buildIdentity() {
  return {
    installationId: safeGetInstallationId(),
    appUserId: userId ?? null,
    productName: 'Harbenlow',
    version,
    platform: process.platform,
    arch: process.arch,
    osVersion: `${type()} ${release()}`,
    nodeVersion: process.versions.node,
    chromiumVersion: desktopShell().process.engineVersion || 'unknown',
  };
}

export function buildUserAgent(): string {
  const { engineName, engineVersion } = desktopShell().process;
  return `Harbenlow/${version} ${engineName}/${engineVersion || 'unknown'} ${process.platform}-${process.arch}`;
}
