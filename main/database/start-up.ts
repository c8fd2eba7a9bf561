import { messageOf } from '../../common/failures';
import { logger } from '../logger';
import { AppDataSource, configureDatabasePerformance, type DataSource, initializeDatabase } from './data-source';
import { registerFtsSanitizer } from './full-text/clean-fts';
import { ensureFtsHealthy } from './full-text/fts-health';
import { DatabaseWorkerService } from './worker/database-worker-service';

const WAY_OUT =
  'This file is damaged; your music is not. When you move the file to another place, Harbenlow begins a new library.';

/** Opens the library, brings it up to date and starts its worker. Nothing else uses it before this is done. */
export async function startDatabase(): Promise<void> {
  logger.startup('Initializing database configuration...');
  const dataSource = initializeDatabase();
  logger.startup('Database configuration initialized');
  try {
    await openLibrary(dataSource);
  } catch (error) {
    // SQLite does not say which file it could not use.
    const reason = messageOf(error);
    const wayOut = isDamage(error) ? `\n\n${WAY_OUT}` : '';
    throw new Error(`The library ${dataSource.path} cannot be opened: ${reason}${wayOut}`, { cause: error });
  }
}

async function openLibrary(dataSource: DataSource): Promise<void> {
  logger.startup('Connecting to database...');
  dataSource.open();
  logger.startup('Database connection established successfully');

  logger.startup('Configuring database performance settings...');
  configureDatabasePerformance();
  logger.startup('Database performance settings configured successfully');

  // Migrations of old databases make triggers that call it.
  logger.startup('Registering custom FTS sanitizer function...');
  registerFtsSanitizer(dataSource.handle);
  logger.startup('Custom FTS sanitizer function registered successfully');

  logger.startup('Running database migrations...');
  dataSource.runMigrations();
  logger.startup('Database migrations executed successfully');

  logger.startup('Checking FTS index health...');
  await ensureFtsHealthy();

  await DatabaseWorkerService.getInstance().initialize(dataSource.path);
  logger.startup('DatabaseWorkerService initialized');
}

/** The last step of quitting: the worker's connections first, so that ours leaves one whole file behind. */
export async function stopDatabase(): Promise<void> {
  try {
    await DatabaseWorkerService.getInstance().close();
    AppDataSource.destroy();
    logger.info('Database connection closed');
  } catch (error) {
    logger.error('Error closing database connection:', error);
  }
}

function isDamage(error: unknown): boolean {
  return /^SQLITE_(CORRUPT|NOTADB)/.test((error as { code?: string }).code ?? '');
}
