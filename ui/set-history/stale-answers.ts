import {
  event,
  SCAN_DONE,
  type StaleAnswers,
  TAGS_EDITED,
  TRACKS_DELETED,
  TRACKS_RESTORED,
} from '../services/stale-answers';

export const setHistoryAnswers: StaleAnswers = {
  'set-history': [
    SCAN_DONE,
    // Plays of files that are new in the library are then known by their tracks.
    event('dj:library-changed'),
    event('dj:history:sync-complete', ({ historyEntriesImported }) => Boolean(historyEntriesImported)),
    'folder:remove',
    'library:reset',
    'track:rescanTags',
    ...TRACKS_DELETED,
    ...TRACKS_RESTORED,
    ...TAGS_EDITED,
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
