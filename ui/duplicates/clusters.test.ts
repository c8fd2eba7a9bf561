/*
 * Plays a change to the cached clusters against a refetch that overlaps it. The test holds the
 * resolve function of each request and so decides when an answer arrives and what it contains.
 */
import { InfiniteQueryObserver } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import type { ClusterPage } from '../../common/duplicates';
import { queryClient } from '../services/query-client';
import { changeClusters, withoutGroups } from './clusters';

const pageOf = (...groupIds: number[]) =>
  ({ clusters: groupIds.map((id) => ({ groupIds: [id] })), total: groupIds.length }) as ClusterPage;

test('what the user has dealt with does not come back with an answer from before', async () => {
  const answers: ((page: ClusterPage) => void)[] = [];
  const observer = new InfiniteQueryObserver(queryClient, {
    queryKey: ['duplicates', 'clusters', {}],
    queryFn: () => new Promise<ClusterPage>((resolve) => answers.push(resolve)),
    initialPageParam: undefined,
    // There is no further page, so a refetch makes exactly one request.
    getNextPageParam: () => undefined,
  });
  const stopObserving = observer.subscribe(() => {});
  const shown = () =>
    observer.getCurrentResult().data?.pages.flatMap(({ clusters }) => clusters.map((c) => c.groupIds));
  answers[0]?.(pageOf(1, 2));
  await expect.poll(() => shown()?.length).toBe(2);

  await changeClusters(withoutGroups([1]), async () => {
    // The group is gone from the list before the main process has finished.
    expect(shown()).toEqual([[2]]);
    // A drive comes back, and the list is asked for while the main process is still at it.
    void queryClient.invalidateQueries({ queryKey: ['duplicates'] });
    await expect.poll(() => answers.length).toBe(2);
  });
  // This request was sent during the change, and its answer still has group 1. It must not be
  // shown; a third request has to follow, whose answer counts.
  answers[1]?.(pageOf(1, 2));
  await expect.poll(() => answers.length).toBe(3);
  expect(shown()).toEqual([[2]]);
  answers[2]?.(pageOf(2, 3));
  await expect.poll(() => shown()?.length).toBe(2);
  expect(shown()).toEqual([[2], [3]]);
  stopObserving();
});
