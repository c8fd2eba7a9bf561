import { openConnection } from '../database/connection';
import { refreshMaterializedSets } from './materialize-sets';

/** Refreshes the sets of a library until the given play is written, and dies there. */
const [, , path = '', playId = ''] = process.argv;
const connection = openConnection(path);
connection.function('die', () => process.kill(process.pid, 'SIGKILL') && 1);
connection.exec(
  `CREATE TEMP TRIGGER last_play AFTER UPDATE ON dj_play_history WHEN NEW.id = ${playId} BEGIN SELECT die(); END`,
);
refreshMaterializedSets(connection);
