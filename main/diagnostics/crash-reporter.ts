import { readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { uptime } from 'node:os';
import { join } from 'node:path';
import { desktopShell } from '../../platform/desktop-shell';
import { inBackground } from '../in-background';
import { getRecentBreadcrumbs } from './breadcrumbs';
import { buildIdentity } from './identity';
import { postReport } from './upload';

const REFRESH_INTERVAL_MS = 30_000;
const BREADCRUMBS = 50;
const BREADCRUMBS_LIMIT = 12 * 1024;

let timer: NodeJS.Timeout | undefined;

/**
 * A crash below the script (a library's fault, no memory left) lets nothing of ours run any more. So each run keeps an
 * account of itself on disk and takes it away when it ends in order. One that is still there at the next start is the
 * report of a crash.
 */
export function startCrashReporter(): void {
  inBackground('reporting the crash of the last run', reportCrash);
  writeAccount();
  timer = setInterval(writeAccount, REFRESH_INTERVAL_MS).unref();
  desktopShell().process.onWillQuit(stopCrashReporter);
}

async function reportCrash(): Promise<void> {
  const written = statSync(accountFile(), { throwIfNoEntry: false })?.mtimeMs;
  const computerStart = Date.now() - uptime() * 1000;
  // When the computer itself was shut down or lost its power, the application did not crash.
  if (written === undefined || written < computerStart) return;
  await postReport('/support/crash-reports', JSON.parse(readFileSync(accountFile(), 'utf8')));
}

/** The run ends in order, or its failure is reported already. */
export function stopCrashReporter(): void {
  clearInterval(timer);
  rmSync(accountFile(), { force: true });
}

function writeAccount(): void {
  const { version, appUserId, productName, ...identity } = buildIdentity();
  const account = {
    ...identity,
    appVersion: version,
    appUserId: appUserId ?? 'anonymous',
    breadcrumbs: serializeBreadcrumbs(),
  };
  try {
    writeFileSync(accountFile(), JSON.stringify(account));
  } catch {
    // A full disk is no reason to stop: this run goes without.
  }
}

/** The newest ones that fit, as JSON text that is always whole. */
function serializeBreadcrumbs(): string {
  for (let count = BREADCRUMBS; count > 0; count = Math.floor(count / 2)) {
    const json = JSON.stringify(getRecentBreadcrumbs(count));
    if (Buffer.byteLength(json) <= BREADCRUMBS_LIMIT) return json;
  }
  return '[]';
}

function accountFile(): string {
  return join(desktopShell().process.userDataFolder, 'crash-report.json');
}
