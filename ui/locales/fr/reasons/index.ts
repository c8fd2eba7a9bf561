/*
 * Merges the French reasons of all topics into one table and passes it through `toReasonMessages`,
 * which turns a key such as `disk-full` into `reason.disk-full`.
 */
import type { ReasonKey } from '../../../../common/reasons';
import { toReasonMessages } from '../../reason-messages';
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
 * Keys must be unique across the topics: with two alike, the later spread silently wins. A topic
 * left out is refused by the compiler as long as `ReasonKey` has keys of it.
 */
export default toReasonMessages<ReasonKey>({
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
});
