import cloud from './cloud';
import djPools from './dj-pools';
import djPrograms from './dj-programs';
import events from './events';
import files from './files';
import home from './home';
import library from './library';
import playlists from './playlists';
import setHistory from './set-history';
import tags from './tags';
import updates from './updates';

/**
 * Why something failed, in English: the log, the answers and an English window have these words. `ui/locales/fr/reasons`
 * holds the French ones.
 */
export const reasons = {
  ...cloud,
  ...djPools,
  ...djPrograms,
  ...events,
  ...files,
  ...library,
  ...home,
  ...playlists,
  ...setHistory,
  ...tags,
  ...updates,
};

export type ReasonKey = keyof typeof reasons;
