/*
 * Ties the crates answer to a library event and two requests.
 */
import { event, type StaleAnswers } from '../services/stale-answers';

export const djAnswers: StaleAnswers = {
  crates: [event('dj:library-changed'), 'dj:crates:modify', 'dj:crates:replace-track'],
};
