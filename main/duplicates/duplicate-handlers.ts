/*
 * Connects the requests about duplicates with the services that answer them. Each handler passes
 * its argument on and returns the result, or a plain success where the service has nothing to
 * tell. Most name a text for failures, and those with toFailedAnswer also turn an error into an
 * answer with success false.
 */
import { handleWithAuth, unsuccessful } from '../shell/requests';
import type { DuplicateServices } from './duplicate-services';

const DONE = { success: true } as const;

/** What the Duplicates screen asks for and decides. */
export function setupDuplicateHandlers(services: DuplicateServices): void {
  const { scanner, scans, clusters, views, resolver, hiddenPairs } = services;

  handleWithAuth('duplicates:scan-start', (_request, options) => scanner.scan(options), {
    failure: 'Error starting duplicate scan:',
    toFailedAnswer: unsuccessful,
  });
  // Answers with success whether or not a scan was running.
  handleWithAuth('duplicates:scan-cancel', () => {
    scanner.cancelScan();
    return DONE;
  });
  handleWithAuth('duplicates:scan-status', () => ({ isScanning: scanner.isCurrentlyScanning() }));
  handleWithAuth('duplicates:scans-get-all', () => scans.getNewest(), { failure: 'Error getting scans:' });
  // An unknown id is no failure: the answer is null.
  handleWithAuth('duplicates:scan-get-by-id', (_request, id) => scans.findById(id) ?? null, {
    failure: (id) => `Error getting scan ${id}:`,
  });

  handleWithAuth('duplicates:groups-get', (_request, request) => clusters.getPage(request), {
    failure: 'Error getting paginated duplicate clusters:',
  });
  handleWithAuth('duplicates:groups-filter-metadata', (_request, filters) => clusters.getFilterMetadata(filters), {
    failure: 'Error getting filter metadata:',
  });
  handleWithAuth('duplicates:groups-enrich-metadata', (_request, clusterIds) => views.enrichPairs(clusterIds), {
    failure: 'Error enriching duplicate groups:',
  });

  handleWithAuth('duplicates:group-get-by-id', (_request, id) => resolver.findPair(id) ?? null, {
    failure: (id) => `Error getting group ${id}:`,
  });
  // The resolver rejects when a decision cannot be carried out, so success is answered only after
  // files and records are done. A rejection becomes the error text of the answer.
  handleWithAuth(
    'duplicates:group-resolve',
    async (_request, request) => {
      await resolver.resolve(request);
      return DONE;
    },
    { failure: 'Error resolving duplicate group:', toFailedAnswer: unsuccessful },
  );
  // An undo can fail in two ways. What the resolver refuses comes back as a finished answer and
  // passes unchanged; what it throws gets the same shape here, with a message.
  handleWithAuth('duplicates:action-undo', (_request, actionId) => resolver.undo(actionId), {
    failure: (actionId) => `Error undoing action ${actionId}:`,
    toFailedAnswer: ({ error }) => ({ success: false, message: `Failed to undo action: ${error}` }),
  });
  handleWithAuth('duplicates:action-history', (_request, groupId) => resolver.getActionHistory(groupId), {
    failure: 'Error getting action history:',
  });

  handleWithAuth('duplicates:hidden-list-get', () => hiddenPairs.getAll(), { failure: 'Error getting hidden list:' });
  handleWithAuth(
    'duplicates:hidden-list-remove',
    (_request, id) => {
      hiddenPairs.remove(id);
      return DONE;
    },
    { failure: 'Error removing from hidden list:', toFailedAnswer: unsuccessful },
  );
  // The count tells how many pairs were on the list, as in { success: true, count: 1 }.
  handleWithAuth('duplicates:hidden-list-clear', () => ({ ...DONE, count: hiddenPairs.clear() }), {
    failure: 'Error clearing hidden list:',
    toFailedAnswer: unsuccessful,
  });
}
