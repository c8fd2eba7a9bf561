/*
 * Checks how overlapping calls are merged, using promises that the test ends by hand.
 */
import { expect, it } from 'vitest';
import { oneAtATime } from './one-at-a-time';

it('makes one more run of all that was asked for during a run', async () => {
  const ends: (() => void)[] = [];
  const run = oneAtATime(() => new Promise((resolve) => ends.push(resolve)));
  const all = Promise.all([run(), run(), run()]);
  expect(ends).toHaveLength(1);
  ends[0]?.();
  // The loop goes on in a microtask once its run has ended, so the test must give way before it
  // looks.
  await Promise.resolve();
  await Promise.resolve();
  expect(ends).toHaveLength(2);
  ends[1]?.();
  await all;
  void run();
  expect(ends).toHaveLength(3);
});
