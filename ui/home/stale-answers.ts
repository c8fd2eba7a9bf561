/*
 * Names the events that make the home figures stale; progress reports count only once their phase
 * or stage is complete.
 */
import { event, type StaleAnswers, TRACKS_CHANGED, TRACKS_DELETED } from '../services/stale-answers';

export const homeAnswers: StaleAnswers = {
  analytics: [
    ...TRACKS_CHANGED,
    ...TRACKS_DELETED,
    event('fingerprint:generate-progress', ({ phase }) => phase === 'complete'),
    'track:rescanTags',
  ],
  'analytics/duplicates': [event('duplicates:scan-progress', ({ stage }) => stage === 'complete')],
};
