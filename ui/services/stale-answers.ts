import type { EventName, Events, RequestName } from '../../common/contract';
import { onRequestDone } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';
import { queryClient } from './query-client';

/** How a query's key begins. For most it is the first word alone. All answers of a group go out of date together. */
type Group = string | string[];

/** The cue points, loops and beat grids of the DJ programs. */
const MARKERS = ['dj-cue-points', 'dj-loops', 'dj-beatgrid'];
/** What the lists of played tracks show of each, also whether its drive is there. */
const TRACK_META = ['set-history', 'track-meta'];

/** What the window no longer knows after an event of the main process. */
const STALE_AFTER_EVENT: { [Name in EventName]?: (event: Events[Name]) => Group[] } = {
  'library:scanProgress': ({ scanning, phase }) => {
    if (phase === 'complete') return ['tracks', 'folders', 'analytics', 'set-history'];
    return scanning ? [] : ['folders'];
  },
  // Plays of files that are new in the library are then known by their tracks.
  'dj:library-changed': () => ['tracks', 'crates', 'analytics', 'set-history', ...MARKERS],
  'dj:history:sync-complete': ({ historyEntriesImported }) => (historyEntriesImported ? ['set-history'] : []),
  'fingerprint:generate-progress': ({ phase }) => (phase === 'complete' ? ['analytics'] : []),
  'duplicates:scan-progress': ({ stage }) => (stage === 'complete' ? [['analytics', 'duplicates']] : []),
  'volume:status-changed': () => ['tracks', 'folders', 'volumes', 'deleted-files', 'duplicates', TRACK_META],
};

/** What it no longer knows after a request, whatever came of it. Single tracks are carried by `tracksChanged`. */
const STALE_AFTER_REQUEST: { [Name in RequestName]?: Group[] } = {
  'folder:showDialog': ['folders'],
  'folder:remove': ['tracks', 'folders', 'analytics', 'set-history'],
  'library:reset': ['tracks', 'folders', 'analytics', 'deleted-files', 'duplicates', 'set-history'],
  'track:delete': ['analytics', 'deleted-files', 'set-history'],
  'track:deleteFromDisk': ['analytics', 'deleted-files', 'duplicates', 'set-history'],
  'track:soft-delete': ['analytics', 'deleted-files', 'set-history'],
  // Reads the markers that Serato has put into the file, too.
  'track:rescanTags': ['analytics', 'set-history', ...MARKERS],
  'track:restore-deleted': ['tracks', 'analytics', 'deleted-files', 'set-history'],
  'track:permanent-delete': ['deleted-files'],
  'reconciliation:run': ['tracks', 'analytics', 'deleted-files', 'set-history'],
  'dj:crates:modify': ['tracks', 'crates'],
  'dj:crates:replace-track': ['tracks', 'crates'],
  'dj:track:sync-single': MARKERS,
  'dj:track:add-cue-point': ['dj-cue-points'],
  'dj:track:update-cue-point': ['dj-cue-points'],
  'dj:track:remove-cue-point': ['dj-cue-points'],
  'dj:track:add-loop': ['dj-loops'],
  'dj:track:update-loop': ['dj-loops'],
  'dj:track:remove-loop': ['dj-loops'],
  'duplicates:group-resolve': ['analytics', 'deleted-files', 'set-history'],
  'text-tools:apply': ['tracks', 'analytics', 'set-history'],
  'genres:consolidate': ['tracks', 'analytics', 'set-history'],
  'genres:remove': ['tracks', 'analytics', 'set-history'],
  'genres:replace': ['tracks', 'analytics', 'set-history'],
  'genres:split-compound': ['tracks', 'analytics', 'set-history'],
  'set-history:forgotten-update': [['set-history', 'forgotten']],
  'set-history:venues:find-or-create': [['set-history', 'venues']],
  'set-history:venues:update': ['set-history'],
  'set-history:venues:delete': ['set-history'],
  'set-history:event-types:find-or-create': [['set-history', 'event-types']],
  'set-history:event-types:update': ['set-history'],
  'set-history:event-types:delete': ['set-history'],
  // Says which plays were at a gig.
  'set-history:set-metadata:set': ['tracks', 'set-history'],
};

/** Has everything that went out of date fetched again: at once where it is shown, else when it is. Returns the way to stop. */
export function followStaleAnswers(): () => void {
  const expire = async (groups: Group[] = []) => {
    for (const queryKey of groups.map((group) => [group].flat())) {
      // What is on its way may be from before, and a first answer would be taken for the latest.
      await queryClient.cancelQueries({ queryKey });
      void queryClient.invalidateQueries({ queryKey });
    }
  };
  const follow = <Name extends EventName>(name: Name) =>
    onMainEvent(name, (...[event]) => void expire(STALE_AFTER_EVENT[name]?.(event as Events[Name])));

  const subscriptions = [
    ...(Object.keys(STALE_AFTER_EVENT) as EventName[]).map(follow),
    onRequestDone((name) => void expire(STALE_AFTER_REQUEST[name])),
  ];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
