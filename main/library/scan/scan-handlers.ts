/*
 * Ties four library requests to one LibraryScan, whose methods do the work and whose status is the
 * answer; the handlers keep nothing of their own.
 */
import { logger } from '../../logger';
import { handleWithAuth } from '../../shell/requests';
import type { LibraryScan } from './library-scan';

export function setupLibraryHandlers({ libraryScan }: { libraryScan: LibraryScan }): void {
  handleWithAuth(
    'library:scanStart',
    (_request, folderIds) => libraryScan.startLibraryScan(folderIds, { forceRescan: true }),
    { failure: 'Error starting library scan:', failedAnswer: false },
  );
  handleWithAuth('library:scanStop', () => {
    logger.info('⏹️ Received library scan stop request');
    libraryScan.stopLibraryScan();
    return true;
  });
  handleWithAuth('library:scanSkipCheck', () => libraryScan.skipModificationCheck());
  // Read inside the function, so each request gets the status of that moment.
  handleWithAuth('library:scanStatus', () => libraryScan.status);
}
