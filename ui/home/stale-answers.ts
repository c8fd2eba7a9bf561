import {
  event,
  SCAN_DONE,
  type StaleAnswers,
  TAGS_EDITED,
  TRACKS_DELETED,
  TRACKS_RESTORED,
} from '../services/stale-answers';

export const homeAnswers: StaleAnswers = {
  analytics: [
    SCAN_DONE,
    event('dj:library-changed'),
    event('fingerprint:generate-progress', ({ phase }) => phase === 'complete'),
    'folder:remove',
    'library:reset',
    'track:rescanTags',
    ...TRACKS_DELETED,
    ...TRACKS_RESTORED,
    ...TAGS_EDITED,
  ],
  'analytics/duplicates': [event('duplicates:scan-progress', ({ stage }) => stage === 'complete')],
};
