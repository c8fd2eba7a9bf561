import { inTurn } from '../../files/turns';
import { runInWorker } from '../../in-worker';
import { type LogLine, logger } from '../../logger';
import { seratoDatabasePath } from '../serato/serato-folders';
import type { EditedLibrary, LibraryEdit } from './library-edit';

/**
 * Edits a library file on a thread of its own. It can have 100 MB, and once they are let go, looking for unused memory
 * would hold the whole main process.
 */
export function editLibrary(edit: LibraryEdit): Promise<EditedLibrary> {
  const path = edit.program === 'serato' ? seratoDatabasePath(edit.volumePath) : edit.path;
  const onReport = ({ level, text }: LogLine) => logger[level](text);
  return inTurn(path, () => runInWorker<EditedLibrary, LogLine>({ script: 'dj-library-edit', data: edit, onReport }));
}
