/*
 * Runs followScan with fake followers that record their order, two of which fail, to show that
 * duplicates are still looked for.
 */
import { expect, test, vi } from 'vitest';
import { followScan } from './after-scan';
import { logger } from './logger';

test('duplicates are looked for once the songs were heard, also when that or the DJ programs failed', async () => {
  const log = vi.spyOn(logger, 'warn').mockReturnValue();
  const steps: string[] = [];
  const fail = (step: string) => async () => {
    steps.push(step);
    throw new Error(step);
  };
  const scanForDuplicates = async (reason: string) => void steps.push(reason);
  const followers = { syncDjPrograms: fail('sync'), generateFingerprints: fail('hear'), scanForDuplicates };
  followScan('library', followers);
  await expect.poll(() => steps).toEqual(['sync', 'hear', 'post-fingerprint']);
  // One warning for the sync and one for the fingerprints; the duplicate scan succeeds and adds
  // none.
  expect(log).toHaveBeenCalledTimes(2);
  followScan('tags', followers);
  // Read without polling, so the scan must start before followScan returns.
  expect(steps.at(-1)).toBe('metadata-scan-complete');
});
