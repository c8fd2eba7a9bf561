/*
 * Connects the channels of the set history to the objects that answer them. The services are taken
 * from the one object passed in, and a handler does no more than take its argument apart and call
 * one method. Two ways of binding are used: handleOrFailAs gets a failure code beside the channel
 * and passes the request data first, while handleWithAuth gets no code and passes the data second.
 * Notes on venues, event types and sets go the second way, together with the AI schema.
 */
import { handleOrFailAs, handleWithAuth } from '../shell/requests';
import { getAiSchemaDescriptor } from './ai-query/prompt';
import type { SetHistoryServices } from './set-history-services';

/** What the screens of the set history ask for. */
export function setupSetHistoryHandlers(services: SetHistoryServices): void {
  // Read once at setup: the handlers keep these very instances for as long as they are registered.
  const { sets, details, comparison, figures, rankings, rotation, tracks, harmony, annotations, aiQueries } = services;

  // The callbacks call the method on its service instead of passing the bare method. TrackHistory,
  // for one, reads private fields through "this" and would throw if its method were called
  // detached.
  handleOrFailAs('set-history:list-sessions', 'no-sessions', (window) => sets.listSessions(window));
  handleOrFailAs('set-history:list-dj-apps', 'no-dj-apps', () => sets.getInstalledDjApps());
  handleOrFailAs('set-history:headline-stats', 'no-headline-stats', (window) => figures.getHeadlineStats(window));
  handleOrFailAs('set-history:monthly-heatmap', 'no-monthly-heatmap', (window) => figures.getMonthlyHeatmap(window));
  handleOrFailAs('set-history:range-breakdowns', 'no-range-breakdowns', (window) => figures.getRangeBreakdowns(window));
  handleOrFailAs('set-history:top-tracks', 'no-top-tracks', (request) => rankings.getTopTracks(request));
  handleOrFailAs('set-history:top-genres', 'no-top-genres', (request) => rankings.getTopGenres(request));
  handleOrFailAs('set-history:first-time-plays', 'no-first-time-plays', (request) =>
    rankings.getFirstTimePlays(request),
  );
  handleOrFailAs('set-history:common-openers', 'no-common-openers', (request) => rankings.getCommonOpeners(request));
  handleOrFailAs('set-history:common-closers', 'no-common-closers', (request) => rankings.getCommonClosers(request));
  handleOrFailAs('set-history:rotation-buckets', 'no-rotation-buckets', (request) =>
    rotation.getRotationBuckets(request),
  );
  handleOrFailAs('set-history:forgotten-tracks', 'no-forgotten-tracks', (request) =>
    rotation.getForgottenTracks(request),
  );
  // A patch changes just the fields it holds: an empty one leaves a dismissed track dismissed, and
  // null for snoozedUntil ends a snooze.
  handleOrFailAs('set-history:forgotten-update', 'forgotten-not-updated', ({ trackId, patch }) =>
    rotation.updateForgottenState(trackId, patch),
  );
  handleOrFailAs('set-history:track-detail', 'no-track-detail', (request) => tracks.getTrackDetail(request));
  handleOrFailAs('set-history:track-history', 'no-track-history', (request) => tracks.getTrackPlayHistory(request));
  // Ids that no track has are missing from the answer, so a caller matches rows by trackId and not
  // by position.
  handleOrFailAs('set-history:track-meta', 'no-track-meta', (trackIds) => tracks.getTrackMeta(trackIds));
  handleOrFailAs('set-history:missing-tracks', 'no-missing-tracks', (request) => tracks.getMissingTracks(request));
  handleOrFailAs('set-history:session-detail', 'no-session-detail', (setId) => details.getSessionDetail(setId));
  handleOrFailAs('set-history:session-repetition', 'no-session-repetition', (request) =>
    comparison.getSessionRepetition(request),
  );
  handleOrFailAs('set-history:set-similarity', 'no-set-similarity', (window) => comparison.getSetSimilarity(window));
  handleOrFailAs('set-history:session-harmonic', 'no-session-harmonic', (setId) =>
    harmony.getSessionHarmonicReport(setId),
  );
  handleOrFailAs('set-history:harmonic-summary', 'no-harmonic-summary', (window) =>
    harmony.getWindowHarmonicSummary(window),
  );
  // Its service is the one that is built with the path of the database besides the worker.
  handleOrFailAs('set-history:ai-run-query', 'query-not-run', (request) => aiQueries.runReadOnlyQuery(request));

  // The window shows what these say themselves: "Venue name cannot be empty".
  handleWithAuth('set-history:ai-schema', getAiSchemaDescriptor);
  handleWithAuth('set-history:venues:list', () => annotations.listVenues());
  handleWithAuth('set-history:venues:find-or-create', (_request, name) => annotations.findOrCreateVenueByName(name));
  // A channel carries one payload, so the id and the patch travel in one object and are split
  // here.
  handleWithAuth('set-history:venues:update', (_request, { id, patch }) => annotations.updateVenue(id, patch));
  handleWithAuth('set-history:venues:delete', (_request, id) => annotations.deleteVenue(id));
  handleWithAuth('set-history:event-types:list', () => annotations.listEventTypes());
  handleWithAuth('set-history:event-types:find-or-create', (_request, name) =>
    annotations.findOrCreateEventTypeByName(name),
  );
  handleWithAuth('set-history:event-types:update', (_request, { id, name }) => annotations.updateEventType(id, name));
  handleWithAuth('set-history:event-types:delete', (_request, id) => annotations.deleteEventType(id));
  handleWithAuth('set-history:set-metadata:get', (_request, setId) => annotations.getSetMetadata(setId));
  // The list of sets joins set_metadata by setId, so a set without an entry is still listed, with
  // its venue left empty.
  handleWithAuth('set-history:set-metadata:set', (_request, { setId, patch }) =>
    annotations.setSetMetadata(setId, patch),
  );
}
