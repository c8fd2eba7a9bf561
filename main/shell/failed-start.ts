import { existsSync } from 'node:fs';
import { messageOf } from '../../common/failures';
import { desktopShell } from '../../platform/desktop-shell';
import { recordDiagnostic } from '../diagnostics/diagnostic-report';
import { logger } from '../logger';

/** Ends a start that cannot go on: what happened is on record, and the user has read it. */
export async function giveUpStart(error: unknown): Promise<void> {
  process.exitCode = 1;
  logger.fatal('Failed to initialize application', error);
  logger.startup(`Log files are located at: ${logger.getLogDir()}`);
  recordDiagnostic('uncaughtException', error);

  const reason = messageOf(error);
  // A data folder that cannot be used holds no log either.
  const hint = existsSync(logger.getLogDir()) ? `\n\nWhat happened is in the logs: ${logger.getLogDir()}` : '';
  await desktopShell().dialogs.showError('Harbenlow could not start', reason + hint);
  desktopShell().process.quit();
}
