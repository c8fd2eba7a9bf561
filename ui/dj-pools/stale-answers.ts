import type { StaleAnswers } from '../services/stale-answers';

/** A download brings a track, and at times the folder for it. */
export const djPoolAnswers: StaleAnswers = {
  tracks: ['dj:pools:download-variant'],
  folders: ['dj:pools:download-variant'],
  analytics: ['dj:pools:download-variant'],
};
