/*
 * Fills the four places with takers, some idle and some at work, then checks whom a newcomer ends
 * and when it must wait.
 */
import { expect, it, vi } from 'vitest';
import { Turns } from './turns';

it('runs four browsers at once, and ends the one that has been idle longest for a fifth', async () => {
  const turns = new Turns();
  const { signal } = new AbortController();
  const site = (idleSince?: number) => {
    // Without giving its place back, take would find the set still full and loop forever.
    const taker = { idleSince, endIdle: vi.fn(async () => turns.giveBack(taker)) };
    return taker;
  };
  const [busy, old, young, other] = [site(), site(1000), site(2000), site()];
  for (const taker of [busy, old, young, other]) await turns.take(taker, signal);
  await turns.take(site(), signal);
  expect([busy, old, young, other].map(({ endIdle }) => endIdle.mock.calls.length)).toEqual([0, 1, 0, 0]);
  await turns.take(site(), signal);
  expect(young.endIdle).toHaveBeenCalled();

  // Nobody who runs is idle now, so this call waits.
  const waiting = turns.take(site(), signal);
  await expect(turns.take(site(), AbortSignal.timeout(20))).rejects.toThrow('timeout');
  // The new time alone wakes nobody; tellChange makes take look again.
  busy.idleSince = 3000;
  turns.tellChange();
  await waiting;
  expect(busy.endIdle).toHaveBeenCalled();
});
