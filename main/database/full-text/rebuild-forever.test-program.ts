import { openConnection } from '../connection';
import { rebuildFtsIndex } from './fts-index';

const connection = openConnection(process.argv[2] ?? '');
process.send?.('started');
for (;;) rebuildFtsIndex(connection);
