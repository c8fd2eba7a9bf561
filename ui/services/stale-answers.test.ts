/*
 * Runs `followStaleAnswers` against a stubbed bridge and a live query observer whose answers are
 * resolved by hand. An event comes while the first fetch is still open, and later a request fails;
 * each has to cause one more fetch.
 */
import { QueryObserver } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { askMain } from '../kit/ask-main';
import { queryClient } from './query-client';
import { event, followStaleAnswers } from './stale-answers';

test('what goes out of date is asked for again, also while its first answer is on the way', async () => {
  const listeners = new Map<string, (event: unknown) => void>();
  const ipc = {
    on: (channel: string, listener: (event: unknown) => void) => listeners.set(channel, listener),
    off: (channel: string) => listeners.delete(channel),
    invoke: () => Promise.reject(new Error('Only a part was done')),
  };
  vi.stubGlobal('RendererBridge', { ipc });
  const stopFollowing = followStaleAnswers([
    { 'deleted-files': [event('volume:status-changed')] },
    { 'deleted-files/count': ['track:permanent-delete'] },
  ]);
  const answers: ((name: string) => void)[] = [];
  const drives = new QueryObserver(queryClient, {
    queryKey: ['deleted-files', 'count'],
    queryFn: () => new Promise<string>((resolve) => answers.push(resolve)),
  });
  const stopObserving = drives.subscribe(() => {});

  listeners.get('volume:status-changed')?.({});
  await expect.poll(() => answers.length).toBe(2);
  // This promise belongs to the cancelled fetch, so 'before' must not become the data even though
  // it resolves first.
  answers[0]?.('before');
  answers[1]?.('after');
  await expect.poll(() => drives.getCurrentResult().data).toBe('after');

  // `invoke` rejects here, yet the third fetch is expected: a request that failed may have done
  // part of its work.
  await askMain('track:permanent-delete', { deletedFileIds: [1, 2] }).catch(() => {});
  await expect.poll(() => answers.length).toBe(3);
  stopObserving();
  stopFollowing();
  expect(listeners.size).toBe(0);
});
