import type { EventName, Events, RequestName } from '../../common/contract';
import { onRequestDone } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';
import { joinSubscriptions } from '../kit/subscriptions';
import { queryClient } from './query-client';

/**
 * What the window no longer knows, and after what. A name stands for all answers whose query key begins with it:
 * `tracks`, or only some of them, `set-history/venues`. Each feature has a table of its own; several may name one group.
 */
export type StaleAnswers = Record<string, readonly (RequestName | EventCause)[]>;

interface EventCause {
  event: EventName;
  isDue: (payload: unknown) => boolean;
}

/** An event of the main process, or only those that `isDue` finds. Requests go by their name, whatever comes of them. */
export function event<Name extends EventName>(
  name: Name,
  isDue: (payload: Events[Name]) => boolean = () => true,
): EventCause {
  return { event: name, isDue: isDue as EventCause['isDue'] };
}

export const TRACKS_DELETED = [
  'track:delete',
  'track:deleteFromDisk',
  'track:soft-delete',
  'duplicates:group-resolve',
] as const;

/** Deleted tracks are back in the library, or others have turned out to be gone. */
export const TRACKS_RESTORED = ['track:restore-deleted', 'reconciliation:run'] as const;

/** Many tracks have come, gone or changed, but for those that were deleted. Single tracks are carried by `tracksChanged`. */
export const TRACKS_CHANGED = [
  event('library:scanProgress', ({ phase }) => phase === 'complete'),
  event('dj:library-changed'),
  'folder:remove',
  'library:reset',
  ...TRACKS_RESTORED,
  'text-tools:apply',
  'genres:consolidate',
  'genres:remove',
  'genres:replace',
  'genres:split-compound',
] as const;

/** Has everything that went out of date fetched again: at once where it is shown, else when it is. Returns the way to stop. */
export function followStaleAnswers(tables: readonly StaleAnswers[]): () => void {
  const entries = tables.flatMap((table) =>
    Object.entries(table).flatMap(([group, causes]) => causes.map((cause) => ({ queryKey: group.split('/'), cause }))),
  );
  const subscriptions = entries.flatMap(({ queryKey, cause }) =>
    typeof cause === 'string'
      ? []
      : onMainEvent(cause.event, (...[payload]) => {
          if (cause.isDue(payload)) void expire(queryKey);
        }),
  );
  const stopHearingOfRequests = onRequestDone((name) => {
    for (const { queryKey, cause } of entries) if (cause === name) void expire(queryKey);
  });
  return joinSubscriptions([...subscriptions, stopHearingOfRequests]);
}

async function expire(queryKey: string[]): Promise<void> {
  // What is on its way may be from before, and a first answer would be taken for the latest.
  await queryClient.cancelQueries({ queryKey });
  void queryClient.invalidateQueries({ queryKey });
}
