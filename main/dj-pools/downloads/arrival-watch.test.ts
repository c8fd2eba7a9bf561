/*
 * Runs an endless download against a simulated drive that loses 50 MB at each step, and expects
 * watchArrival to end it.
 */
import { tmpdir } from 'node:os';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { watchArrival } from './arrival-watch';

let free: number;
vi.mock('node:fs/promises', async (load) => ({
  ...(await load<object>()),
  statfs: async () => ({ bavail: free, bsize: 1 }),
}));

it.each([null, 5e12])('ends a download before it fills the drive (announced: %s)', async (total) => {
  free = 1_000_000_000;
  const arrival = { folder: tmpdir(), signal: new AbortController().signal, onProgress: vi.fn() };
  const endless = watchArrival({ slug: 'pool', variantId: '' }, arrival, async ({ signal, onProgress }) => {
    for (let received = 0; !signal.aborted; await pause(1)) {
      received += 50_000_000;
      free -= 50_000_000;
      onProgress({ received, total });
    }
    throw signal.reason;
  });
  await expect(endless).rejects.toThrow('The drive is full.');
  // Without an announced size, it ends when less than 200 MB is left. The announced 5e12 bytes
  // cannot fit from the start, so the first check already ends it.
  expect(free).toBeGreaterThan(total ? 800_000_000 : 0);
});
