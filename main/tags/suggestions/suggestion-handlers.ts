/*
 * Answers the window's requests about suggested tags: applying chosen values, asking about the DJ
 * programs, reading the tags in a file, and keeping track of what was searched. The handlers hold
 * no state; they pass the arguments on to the services they were given and shape the answer. Both
 * setup functions register through the same wrapper, which also takes the text for a failure and,
 * for requests that change the search state, the form of the failed answer.
 */
import { dirname } from 'node:path';
import type { WritableMetadata } from '../../../common/tags';
import type { PropagationServices } from '../../dj/propagation/propagation-services';
import { throttled } from '../../jobs';
import type { TagReaders } from '../../library/tags/tag-readers';
import { isSupported } from '../../library/tracks/file-types';
import { handleWithAuth, unsuccessful } from '../../shell/requests';
import { WRITABLE_FIELDS } from '../writer/field-texts';
import type { SearchStateRepository } from './search-state-repository';
import type { TagApplication } from './tag-application';

interface Services {
  application: TagApplication;
  presence: PropagationServices['presence'];
  tagReaders: Pick<TagReaders, 'read'>;
}

const DONE = { success: true } as const;

export function setupMetadataSearchIpcHandlers({ application, presence, tagReaders }: Services): void {
  handleWithAuth('metadata-search:apply-to-track', (_request, trackId, metadata, options) =>
    application.applyToTrack(trackId, metadata, options),
  );
  handleWithAuth('metadata-search:apply-bulk', async ({ window }, items, options) => {
    // Progress can come faster than the window needs it, so it is sent through a throttle.
    const report = throttled((progress) => window.send('metadata-search:bulk-progress', progress));
    const results = await application.applyBulk(items, options, report);
    // Sends what the throttle may still hold back, so that the last progress is out before the
    // results are returned.
    report.flush();
    return results;
  });
  handleWithAuth('metadata-search:check-dj-status', (_request, filePath) => presence.checkTrackInDjApps(filePath), {
    failure: '[METADATA-SEARCH IPC] Failed to check DJ status:',
  });
  handleWithAuth(
    'metadata-search:create-dj-backups',
    (_request, filePath, reason) => presence.createBackupsForTrack(filePath, reason),
    { failure: '[METADATA-SEARCH IPC] Failed to create DJ backups:' },
  );
  handleWithAuth(
    'metadata-search:read-file-metadata',
    async (_request, filePath) => {
      const file = { filePath, folderPath: dirname(filePath) };
      // A file of an unsupported type is not opened. It gives null, as does a reading that ends in
      // another state than 'read'.
      const reading = isSupported(filePath) ? await tagReaders.read(file) : undefined;
      return reading?.state === 'read' ? writableTags(reading.tags) : null;
    },
    { failure: '[METADATA-SEARCH IPC] Failed to read file metadata:' },
  );
}

/** Lists of one name are given as the name. */
function writableTags(tags: object): WritableMetadata {
  const all = new Map<string, unknown>(Object.entries(tags));
  // Only undefined is left out; a null or an empty list is handed on as it is.
  return Object.fromEntries(
    WRITABLE_FIELDS.filter((field) => all.get(field) !== undefined).map((field) => {
      const value = all.get(field);
      // For example, ['Ada'] becomes 'Ada', while ['Ada', 'Cleo'] stays a list.
      return [field, Array.isArray(value) && value.length === 1 ? value[0] : value];
    }),
  );
}

export function setupMetadataSearchStateHandlers(searchState: SearchStateRepository): void {
  // For example, 'clearing search state' gives '[MetadataSearchState] Error clearing search
  // state:'.
  const failed = (doing: string) => `[MetadataSearchState] Error ${doing}:`;
  handleWithAuth('metadata-search-state:get-all', () => searchState.getAll(), {
    failure: failed('loading search state'),
  });
  handleWithAuth('metadata-search-state:count-pending', () => searchState.countPending(), {
    failure: failed('counting pending AI-search tracks'),
  });
  handleWithAuth(
    'metadata-search-state:mark-searched',
    (_request, searched) => {
      searchState.markSearched(searched);
      return DONE;
    },
    {
      failure: failed('marking tracks as searched'),
      toFailedAnswer: unsuccessful,
    },
  );
  handleWithAuth(
    'metadata-search-state:clear',
    () => {
      searchState.clear();
      return DONE;
    },
    {
      failure: failed('clearing search state'),
      toFailedAnswer: unsuccessful,
    },
  );
  handleWithAuth(
    'metadata-search-state:remove-fields',
    (_request, trackId, fields) => {
      searchState.clearSuggestionFields(trackId, fields);
      // The failure text is a function here, since it names the track of the request.
      return DONE;
    },
    { failure: (trackId) => failed(`removing fields for track ${trackId}`), toFailedAnswer: unsuccessful },
  );
}
