import type { EventName, Events, RequestName } from '../../common/contract';
import { onRequestDone } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';
import { queryClient } from './query-client';

/** The first word of a query's key. All answers of a group go out of date together. */
type Group = string;

/** What the window no longer knows after an event of the main process. */
const STALE_AFTER_EVENT: { [Name in EventName]?: (event: Events[Name]) => Group[] } = {
  'library:scanProgress': ({ scanning, phase }) => {
    if (phase === 'complete') return ['tracks', 'folders', 'analytics'];
    return scanning ? [] : ['folders'];
  },
  'volume:status-changed': () => ['tracks', 'folders', 'volumes', 'deleted-files'],
};

/** What it no longer knows after a request, whatever came of it. Single tracks are carried by `tracksChanged`. */
const STALE_AFTER_REQUEST: { [Name in RequestName]?: Group[] } = {
  'folder:showDialog': ['folders'],
  'folder:remove': ['tracks', 'folders', 'analytics'],
  'library:reset': ['tracks', 'folders', 'analytics', 'deleted-files'],
  'track:delete': ['analytics', 'deleted-files'],
  'track:deleteFromDisk': ['analytics', 'deleted-files'],
  'track:soft-delete': ['analytics', 'deleted-files'],
  'track:restore-deleted': ['tracks', 'analytics', 'deleted-files'],
  'track:permanent-delete': ['deleted-files'],
  'reconciliation:run': ['tracks', 'analytics', 'deleted-files'],
};

/** Has everything that went out of date fetched again: at once where it is shown, else when it is. Returns the way to stop. */
export function followStaleAnswers(): () => void {
  const expire = (groups: Group[] = []) => {
    for (const group of groups) void queryClient.invalidateQueries({ queryKey: [group] });
  };
  const follow = <Name extends EventName>(name: Name) =>
    onMainEvent(name, (...[event]) => expire(STALE_AFTER_EVENT[name]?.(event as Events[Name])));

  const subscriptions = [
    ...(Object.keys(STALE_AFTER_EVENT) as EventName[]).map(follow),
    onRequestDone((name) => expire(STALE_AFTER_REQUEST[name])),
  ];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
