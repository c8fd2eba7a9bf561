import { failingAs, handleWithAuth } from '../shell/requests';
import { getAiSchemaDescriptor } from './ai-query/prompt';
import type { SetHistoryServices } from './set-history-services';

/** What the screens of the set history ask for. */
export function setupSetHistoryHandlers(services: SetHistoryServices): void {
  const { sets, details, comparison, figures, rankings, rotation, tracks, harmony, annotations, aiQueries } = services;

  handleWithAuth(
    'set-history:list-sessions',
    (_request, window) => sets.listSessions(window),
    failingAs('no-sessions'),
  );
  handleWithAuth('set-history:list-dj-apps', () => sets.getInstalledDjApps(), failingAs('no-dj-apps'));
  handleWithAuth(
    'set-history:headline-stats',
    (_request, window) => figures.getHeadlineStats(window),
    failingAs('no-headline-stats'),
  );
  handleWithAuth(
    'set-history:monthly-heatmap',
    (_request, window) => figures.getMonthlyHeatmap(window),
    failingAs('no-monthly-heatmap'),
  );
  handleWithAuth(
    'set-history:range-breakdowns',
    (_request, window) => figures.getRangeBreakdowns(window),
    failingAs('no-range-breakdowns'),
  );
  handleWithAuth(
    'set-history:top-tracks',
    (_request, request) => rankings.getTopTracks(request),
    failingAs('no-top-tracks'),
  );
  handleWithAuth(
    'set-history:top-genres',
    (_request, request) => rankings.getTopGenres(request),
    failingAs('no-top-genres'),
  );
  handleWithAuth(
    'set-history:first-time-plays',
    (_request, request) => rankings.getFirstTimePlays(request),
    failingAs('no-first-time-plays'),
  );
  handleWithAuth(
    'set-history:common-openers',
    (_request, request) => rankings.getCommonOpeners(request),
    failingAs('no-common-openers'),
  );
  handleWithAuth(
    'set-history:common-closers',
    (_request, request) => rankings.getCommonClosers(request),
    failingAs('no-common-closers'),
  );
  handleWithAuth(
    'set-history:rotation-buckets',
    (_request, request) => rotation.getRotationBuckets(request),
    failingAs('no-rotation-buckets'),
  );
  handleWithAuth(
    'set-history:forgotten-tracks',
    (_request, request) => rotation.getForgottenTracks(request),
    failingAs('no-forgotten-tracks'),
  );
  handleWithAuth(
    'set-history:forgotten-update',
    (_request, { trackId, patch }) => rotation.updateForgottenState(trackId, patch),
    failingAs('forgotten-not-updated'),
  );
  handleWithAuth(
    'set-history:track-detail',
    (_request, request) => tracks.getTrackDetail(request),
    failingAs('no-track-detail'),
  );
  handleWithAuth(
    'set-history:track-history',
    (_request, request) => tracks.getTrackPlayHistory(request),
    failingAs('no-track-history'),
  );
  handleWithAuth(
    'set-history:track-meta',
    (_request, trackIds) => tracks.getTrackMeta(trackIds),
    failingAs('no-track-meta'),
  );
  handleWithAuth(
    'set-history:missing-tracks',
    (_request, request) => tracks.getMissingTracks(request),
    failingAs('no-missing-tracks'),
  );
  handleWithAuth(
    'set-history:session-detail',
    (_request, setId) => details.getSessionDetail(setId),
    failingAs('no-session-detail'),
  );
  handleWithAuth(
    'set-history:session-repetition',
    (_request, request) => comparison.getSessionRepetition(request),
    failingAs('no-session-repetition'),
  );
  handleWithAuth(
    'set-history:set-similarity',
    (_request, window) => comparison.getSetSimilarity(window),
    failingAs('no-set-similarity'),
  );
  handleWithAuth(
    'set-history:session-harmonic',
    (_request, setId) => harmony.getSessionHarmonicReport(setId),
    failingAs('no-session-harmonic'),
  );
  handleWithAuth(
    'set-history:harmonic-summary',
    (_request, window) => harmony.getWindowHarmonicSummary(window),
    failingAs('no-harmonic-summary'),
  );
  handleWithAuth(
    'set-history:ai-run-query',
    (_request, request) => aiQueries.runReadOnlyQuery(request),
    failingAs('query-not-run'),
  );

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
