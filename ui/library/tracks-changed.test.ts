/*
 * Tests `tracksChanged` against the query client that the app itself uses: rows are patched in
 * place, an interrupted load is started again, and a stale list stays stale. The cache is shared,
 * so each test has a key of its own.
 */
import { QueryObserver } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import type { SerializedTrack } from '../../common/library';
import { queryClient } from '../services/query-client';
import { tracksChanged } from './tracks-changed';

const track = (id: number, title: string) => ({ id, tags: { title } }) as SerializedTrack;

test('a change reaches a list that is on its way, and is not undone by what was read before it', async () => {
  // Collects the resolver of each load, so the test chooses when a load is answered, and the
  // length tells how many were started.
  const answers: ((tracks: SerializedTrack[]) => void)[] = [];
  const list = new QueryObserver<SerializedTrack[]>(queryClient, {
    queryKey: ['tracks', 'all', null],
    queryFn: () => new Promise((resolve) => answers.push(resolve)),
  });
  const stop = list.subscribe(() => {});
  const titles = () => list.getCurrentResult().data?.map(({ tags }) => tags?.title);

  answers[0]?.([track(1, 'one'), track(2, 'two'), track(3, 'three')]);
  await expect.poll(titles).toBeTruthy();
  await tracksChanged({ removedIds: [3] });
  expect(titles()).toEqual(['one', 'two']);
  // Nothing was loading, so the patch was enough.
  expect(answers).toHaveLength(1);

  // This starts the second load; the change cancels it and starts a third.
  void queryClient.invalidateQueries({ queryKey: ['tracks'] });
  void tracksChanged({ changed: [track(1, 'uno')] });
  await expect.poll(() => answers.length).toBe(3);
  // The cancelled load answers late with the old title, which must not replace "uno".
  answers[1]?.([track(1, 'one'), track(2, 'two')]);
  await expect.poll(() => titles()?.[0]).toBe('uno');
  answers[2]?.([track(1, 'uno'), track(2, 'deux')]);
  await expect.poll(() => titles()?.[1]).toBe('deux');
  expect(titles()).toEqual(['uno', 'deux']);
  stop();
});

test('a list that is out of date is still loaded anew after a change to one of its tracks', async () => {
  const queryKey = ['tracks', 'all', 'serato'];
  queryClient.setQueryData(queryKey, [track(1, 'one')]);
  await queryClient.invalidateQueries({ queryKey });
  await tracksChanged({ changed: [track(1, 'uno')] });
  expect(queryClient.getQueryData(queryKey)).toEqual([track(1, 'uno')]);
  expect(queryClient.getQueryState(queryKey)?.isInvalidated).toBe(true);
});
