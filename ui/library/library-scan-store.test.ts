/*
 * Tests the scan store against a stubbed bridge. The stub's `on` captures the store's listener in
 * `report`, through which a test plays the main process, while `invoke` answers requests with an
 * idle scan.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { IDLE_LIBRARY_SCAN, type LibraryScanProgress } from '../../common/library';

let report = (_progress: Partial<LibraryScanProgress>) => {};
const invoke = vi.fn<(channel: string) => Promise<unknown>>();

async function openStore() {
  // The store lives in its module and initializes only once, so each test needs a fresh copy with
  // its own listener.
  vi.resetModules();
  const { useLibraryScanStore } = await import('./library-scan-store');
  useLibraryScanStore.getState().initialize();
  return useLibraryScanStore.getState;
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('RendererBridge', {
    ipc: {
      invoke,
      on: (_channel: string, listener: (progress: LibraryScanProgress) => void) => {
        report = (progress) => listener({ ...IDLE_LIBRARY_SCAN, ...progress });
      },
    },
  });
  invoke.mockResolvedValue({ ...IDLE_LIBRARY_SCAN });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('subscribers hear of each completed scan once, in their order, and one that fails stops no other', async () => {
  const store = await openStore();
  const heard: string[] = [];
  store().subscribeToScanComplete('failing', () => {
    throw new Error('no');
  });
  const leave = store().subscribeToScanComplete('replaced', () => heard.push('old'));
  store().subscribeToScanComplete('replaced', () => heard.push('new'));
  store().subscribeToScanComplete('last', () => heard.push('last'));
  // This belongs to the callback that 'new' has replaced, and must not remove its successor.
  leave();

  // Neither this nor the end in phase 'idle' counts: only a change from scanning to 'complete'
  // notifies.
  report({ phase: 'complete' });
  report({ scanning: true, phase: 'folders' });
  report({ phase: 'idle' });
  expect(heard).toEqual([]);
  report({ scanning: true, phase: 'metadata' });
  report({ phase: 'complete' });
  expect(heard).toEqual(['new', 'last']);
});

test('a late answer about the scan does not replace a newer report', async () => {
  const store = await openStore();
  report({ scanning: true, phase: 'folders' });
  // Lets the pending status answer come in after the report.
  await Promise.resolve();
  await Promise.resolve();
  expect(store().libraryScanProgress.scanning).toBe(true);
});
