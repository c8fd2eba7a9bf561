import { desktopShell } from '../../platform/desktop-shell';
import { logger } from '../logger';
import { stopCrashReporter } from './crash-reporter';
import { buildDiagnostic, type DiagnosticType, postDiagnostic, writeDiagnosticToDisk } from './diagnostic-report';

/** The process ends at the latest this long after a failure that it cannot go on from. */
const HARD_LIMIT_MS = 5500;

let isCrashing = false;

/** The last thing that the process does: what happened goes to disk, then to the maker, and the process ends. */
export async function handleFatalCrash(kind: Exclude<DiagnosticType, 'rendererCrash'>, error: unknown): Promise<void> {
  if (isCrashing) return;
  isCrashing = true;
  setTimeout(end, HARD_LIMIT_MS).unref();
  const title = kind === 'uncaughtException' ? 'Uncaught Exception' : 'Unhandled Rejection';
  console.error(`💀 [FATAL] ${title}`, error);
  try {
    const report = buildDiagnostic(kind, error);
    if (writeDiagnosticToDisk(report)) stopCrashReporter();
    const { name, message, stack } = report.error;
    logger.fatal(title, { name, message, stack: stack.split('\n').slice(0, 10).join('\n') });
    await postDiagnostic(report);
  } catch (failure) {
    console.error('[FATAL] Failed to build/write diagnostic:', failure);
  }
  end();
}

function end(): void {
  desktopShell().process.exit(1);
}
