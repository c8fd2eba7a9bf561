/*
 * Runs the store against a stubbed bridge whose status answer says that a run is already going. It
 * then plays the end of that run twice and checks that the callback and the reload of the stats
 * happen for the first end only.
 */
import { expect, test, vi } from 'vitest';
import type { FingerprintProgress } from '../../common/fingerprints';
import { useFingerprintStore as store } from './fingerprint-store';

/**
 * Not generating together with the phase 'complete' is the pair that the store takes for the end
 * of a run.
 */
const IDLE: FingerprintProgress = {
  isGenerating: false,
  phase: 'complete',
  totalTracks: 9,
  processedTracks: 9,
  failedTracks: 0,
  progress: 100,
};

test('what comes after a run is started once for each run, also for one that began before the window', async () => {
  let report: ((progress: FingerprintProgress) => void) | undefined;
  const invoke = vi.fn(async (channel: string) =>
    channel === 'fingerprint:generate-status' ? { ...IDLE, isGenerating: true, phase: 'analyzing' } : {},
  );
  // Keeps the store's listener in report, so that the test can play the main process.
  const ipc = { on: (_channel: string, listener: typeof report) => (report = listener), off: vi.fn(), invoke };
  vi.stubGlobal('RendererBridge', { ipc });
  const whenComplete = vi.fn();
  store.getState().setOnGenerationComplete(whenComplete);
  store.getState().initialize();
  // The second call must neither listen nor ask again. It would show in the count of stats
  // requests at the end.
  store.getState().initialize();
  // The run has to be known to the store first. A report that came before the status answer would
  // find no run to end.
  await expect.poll(() => store.getState().fingerprintProgress.isGenerating).toBe(true);

  report?.(IDLE);
  expect(whenComplete).toHaveBeenCalledTimes(1);
  // A run that finds nothing to do tells only its end.
  report?.(IDLE);
  expect(whenComplete).toHaveBeenCalledTimes(1);
  // One request comes from initialize and one from the end of the run.
  expect(invoke.mock.calls.filter(([channel]) => channel === 'fingerprint:get-stats')).toHaveLength(2);
});
