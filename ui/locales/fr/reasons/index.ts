import type { ReasonKey } from '../../../../common/reasons';
import { toReasonMessages } from '../../reason-messages';
import djPools from './dj-pools';
import djPrograms from './dj-programs';
import events from './events';
import files from './files';
import library from './library';
import playlists from './playlists';
import setHistory from './set-history';
import tags from './tags';
import updates from './updates';

export default toReasonMessages<ReasonKey>({
  ...djPools,
  ...djPrograms,
  ...events,
  ...files,
  ...library,
  ...playlists,
  ...setHistory,
  ...tags,
  ...updates,
});
