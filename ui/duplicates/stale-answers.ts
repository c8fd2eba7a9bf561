import { event, type StaleAnswers } from '../services/stale-answers';

export const duplicateAnswers: StaleAnswers = {
  duplicates: [event('volume:status-changed'), 'library:reset', 'track:deleteFromDisk'],
  // Its cards show the present tags.
  'duplicates/clusters': ['track:rescanTags'],
  // The list itself follows deleted tracks without being loaded again.
  'duplicates/counts': ['track:soft-delete'],
};
