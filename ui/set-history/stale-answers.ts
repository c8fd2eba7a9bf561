import { event, type StaleAnswers, TRACKS_CHANGED, TRACKS_DELETED } from '../services/stale-answers';

export const setHistoryAnswers: StaleAnswers = {
  'set-history': [
    // Plays of files that are new in the library are known by their tracks from then on.
    ...TRACKS_CHANGED,
    ...TRACKS_DELETED,
    event('dj:history:sync-complete', ({ historyEntriesImported }) => Boolean(historyEntriesImported)),
    'track:rescanTags',
    'set-history:venues:update',
    'set-history:venues:delete',
    'set-history:event-types:update',
    'set-history:event-types:delete',
    'set-history:set-metadata:set',
  ],
  'set-history/venues': ['set-history:venues:find-or-create'],
  'set-history/event-types': ['set-history:event-types:find-or-create'],
  'set-history/forgotten': ['set-history:forgotten-update'],
  // What the lists of played tracks show of each, also whether its drive is there.
  'set-history/track-meta': [event('volume:status-changed')],
};
