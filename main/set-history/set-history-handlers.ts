import { handleWithAuth } from '../shell/requests';
import { getAiSchemaDescriptor } from './ai-query/prompt';
import { answer } from './answer';
import type { SetHistoryServices } from './set-history-services';

/** What the screens of the set history ask for. */
export function setupSetHistoryHandlers(services: SetHistoryServices): void {
  const { sets, details, comparison, figures, rankings, rotation, tracks, harmony, annotations, aiQueries } = services;

  answer('set-history:list-sessions', 'list set-history sessions', (window) => sets.listSessions(window));
  answer('set-history:list-dj-apps', 'list set-history DJ apps', () => sets.getInstalledDjApps());
  answer('set-history:headline-stats', 'get set-history headline stats', (window) => figures.getHeadlineStats(window));
  answer('set-history:monthly-heatmap', 'get set-history monthly heatmap', (window) =>
    figures.getMonthlyHeatmap(window),
  );
  answer('set-history:range-breakdowns', 'get set-history range breakdowns', (window) =>
    figures.getRangeBreakdowns(window),
  );
  answer('set-history:top-tracks', 'get set-history top tracks', (request) => rankings.getTopTracks(request));
  answer('set-history:top-genres', 'get set-history top genres', (request) => rankings.getTopGenres(request));
  answer('set-history:first-time-plays', 'get set-history first-time plays', (request) =>
    rankings.getFirstTimePlays(request),
  );
  answer('set-history:common-openers', 'get common openers', (request) => rankings.getCommonOpeners(request));
  answer('set-history:common-closers', 'get common closers', (request) => rankings.getCommonClosers(request));
  answer('set-history:rotation-buckets', 'get rotation buckets', (request) => rotation.getRotationBuckets(request));
  answer('set-history:forgotten-tracks', 'get forgotten tracks', (request) => rotation.getForgottenTracks(request));
  answer('set-history:forgotten-update', 'update forgotten state', ({ trackId, patch }) =>
    rotation.updateForgottenState(trackId, patch),
  );
  answer('set-history:track-detail', 'get track detail', (request) => tracks.getTrackDetail(request));
  answer('set-history:track-history', 'get track play history', (request) => tracks.getTrackPlayHistory(request));
  answer('set-history:track-meta', 'get track meta', (trackIds) => tracks.getTrackMeta(trackIds));
  answer('set-history:missing-tracks', 'get missing tracks', (request) => tracks.getMissingTracks(request));
  answer('set-history:session-detail', 'get session detail', (setId) => details.getSessionDetail(setId));
  answer('set-history:session-repetition', 'get session repetition', (request) =>
    comparison.getSessionRepetition(request),
  );
  answer('set-history:set-similarity', 'get set similarity', (window) => comparison.getSetSimilarity(window));
  answer('set-history:session-harmonic', 'get session harmonic report', (setId) =>
    harmony.getSessionHarmonicReport(setId),
  );
  answer('set-history:harmonic-summary', 'get harmonic summary', (window) => harmony.getWindowHarmonicSummary(window));
  answer('set-history:ai-run-query', 'run query', (request) => aiQueries.runReadOnlyQuery(request));

  // The window shows what these say themselves: "Venue name cannot be empty".
  handleWithAuth('set-history:ai-schema', getAiSchemaDescriptor);
  handleWithAuth('set-history:venues:list', () => annotations.listVenues());
  handleWithAuth('set-history:venues:find-or-create', (_request, name) => annotations.findOrCreateVenueByName(name));
  handleWithAuth('set-history:venues:update', (_request, { id, patch }) => annotations.updateVenue(id, patch));
  handleWithAuth('set-history:venues:delete', (_request, id) => annotations.deleteVenue(id));
  handleWithAuth('set-history:event-types:list', () => annotations.listEventTypes());
  handleWithAuth('set-history:event-types:find-or-create', (_request, name) =>
    annotations.findOrCreateEventTypeByName(name),
  );
  handleWithAuth('set-history:event-types:update', (_request, { id, name }) => annotations.updateEventType(id, name));
  handleWithAuth('set-history:event-types:delete', (_request, id) => annotations.deleteEventType(id));
  handleWithAuth('set-history:set-metadata:get', (_request, setId) => annotations.getSetMetadata(setId));
  handleWithAuth('set-history:set-metadata:set', (_request, { setId, patch }) =>
    annotations.setSetMetadata(setId, patch),
  );
}
