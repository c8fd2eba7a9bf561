/*
 * Turns a failure into a report, keeps it on disk and posts it to the cloud. `recordDiagnostic`
 * runs these steps for a failure that the process survives and leaves the post to the background.
 * `handleFatalCrash` calls the same steps one by one, because it has to wait for the post before
 * it ends the process. Both copies come from one report object, so they agree in time and content.
 */
import { mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { desktopShell } from '../../platform/desktop-shell';
import { inBackground } from '../in-background';
import { inWords } from '../in-words';
import { withLoggableAddresses } from '../loggable-address';
import { logger } from '../logger';
import { type Breadcrumb, getRecentBreadcrumbs } from './breadcrumbs';
import { buildIdentity } from './identity';
import { postReport } from './upload';

export type DiagnosticType = 'uncaughtException' | 'unhandledRejection' | 'rendererCrash';

interface DiagnosticReport extends ReturnType<typeof buildIdentity> {
  type: DiagnosticType;
  timestamp: string;
  error: { name: string; message: string; stack: string };
  /** The newest ones, oldest first. */
  breadcrumbs: Breadcrumb[];
  memory: NodeJS.MemoryUsage;
  uptimeSeconds: number;
}

const BREADCRUMBS = 50;
const KEPT_REPORTS = 20;

export function buildDiagnostic(type: DiagnosticType, error: unknown): DiagnosticReport {
  return {
    type,
    timestamp: new Date().toISOString(),
    ...buildIdentity(),
    error: normalizeError(error),
    breadcrumbs: getRecentBreadcrumbs(BREADCRUMBS),
    memory: process.memoryUsage(),
    uptimeSeconds: Math.round(process.uptime()),
  };
}

/** Anything can be thrown. What is no error object gets a message made of its value. */
function normalizeError(value: unknown): DiagnosticReport['error'] {
  const { name, message, stack }: Error =
    value instanceof Error ? value : { name: 'NonErrorRejection', message: inWords(value) };
  // An empty name becomes 'Error' and a missing stack an empty string, so readers of a report can
  // rely on three strings. A thrown 42 ends up as NonErrorRejection with the message '42' and no
  // stack.
  return { name: name || 'Error', message: withLoggableAddresses(message), stack: withLoggableAddresses(stack ?? '') };
}

/** Keeps the report in the folder "diagnostics", with the newest others. Yields its path, or none when that failed. */
export function writeDiagnosticToDisk(report: DiagnosticReport): string | undefined {
  try {
    const folder = join(desktopShell().process.userDataFolder, 'diagnostics');
    // Colons are not allowed in Windows file names, so 2025-03-07T09:04:31.123Z becomes
    // 2025-03-07T09-04-31-123Z. Two reports of one type in the same millisecond would share a
    // file.
    const file = join(folder, `${report.type}-${report.timestamp.replace(/[:.]/g, '-')}.json`);
    mkdirSync(folder, { recursive: true });
    writeFileSync(file, JSON.stringify(report, null, 2));
    // Runs after the write, so that the new report counts among those kept.
    pruneOldDiagnostics(folder);
    return file;
  } catch (error) {
    // A failure is logged and not thrown, as this already runs on behalf of another failure.
    // `handleFatalCrash` takes the missing path as a sign to leave the crash account in place.
    logger.warn('[crashReporting] Failed to persist diagnostic:', error);
    return undefined;
  }
}

function pruneOldDiagnostics(folder: string): void {
  const reports = readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .map((name) => ({ path: join(folder, name), time: statSync(join(folder, name)).mtimeMs }))
    .sort((one, other) => other.time - one.time);
  for (const { path } of reports.slice(KEPT_REPORTS)) rmSync(path, { force: true });
}

/** For a failure after which the process goes on. */
export function recordDiagnostic(type: DiagnosticType, error: unknown): void {
  const report = buildDiagnostic(type, error);
  writeDiagnosticToDisk(report);
  inBackground('sending a report', () => postDiagnostic(report));
}

export function postDiagnostic(report: DiagnosticReport): Promise<void> {
  return postReport('/support/diagnostics', report);
}
