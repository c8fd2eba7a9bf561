/*
 * Names, for each group of library answers, the events and calls after which they are out of date.
 */
import { event, type StaleAnswers, TRACKS_CHANGED, TRACKS_DELETED, TRACKS_RESTORED } from '../services/stale-answers';

/**
 * For folders, the test on scan progress turns down reports from the middle of a scan and accepts
 * the end.
 */
export const libraryAnswers: StaleAnswers = {
  tracks: [
    ...TRACKS_CHANGED,
    event('volume:status-changed'),
    'dj:crates:modify',
    'dj:crates:replace-track',
    // Says which plays were at a gig.
    'set-history:set-metadata:set',
  ],
  folders: [
    event('library:scanProgress', ({ scanning, phase }) => !scanning || phase === 'complete'),
    event('volume:status-changed'),
    'folder:showDialog',
    'folder:remove',
    'library:reset',
  ],
  volumes: [event('volume:status-changed')],
  'deleted-files': [
    event('volume:status-changed'),
    'library:reset',
    ...TRACKS_DELETED,
    ...TRACKS_RESTORED,
    'track:permanent-delete',
  ],
};
