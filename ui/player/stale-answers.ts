import { event, type StaleAnswers } from '../services/stale-answers';

/** `track:rescanTags` reads the markers that Serato has put into the file, too. */
const MARKERS_READ = [event('dj:library-changed'), 'track:rescanTags', 'dj:track:sync-single'] as const;

export const playerAnswers: StaleAnswers = {
  'dj-cue-points': [
    ...MARKERS_READ,
    'dj:track:add-cue-point',
    'dj:track:update-cue-point',
    'dj:track:remove-cue-point',
  ],
  'dj-loops': [...MARKERS_READ, 'dj:track:add-loop', 'dj:track:update-loop', 'dj:track:remove-loop'],
  'dj-beatgrid': MARKERS_READ,
};
