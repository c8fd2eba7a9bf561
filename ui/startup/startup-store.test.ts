import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { LibraryScanProgress } from '../../common/library';
import { IDLE_LIBRARY_SCAN } from '../../common/library';

/** The main process as the window sees it: events that the test sends, answers that the test decides. */
function standInBridge() {
  // A channel keeps a list of listeners, because more than one store may listen to the same one.
  const listeners = new Map<string, ((payload: unknown) => void)[]>();
  // Answers true to every request unless a test sets another answer.
  const invoke = vi.fn<(channel: string, ...args: unknown[]) => Promise<unknown>>(async () => true);
  const ipc = {
    invoke,
    on: (channel: string, listener: (payload: unknown) => void) =>
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    off: () => {},
  };
  vi.stubGlobal('RendererBridge', { ipc });
  const send = (channel: string, payload?: unknown) => {
    for (const listener of listeners.get(channel) ?? []) listener(payload);
  };
  return { invoke, send };
}

/**
 * The modules are reset first, so that each test imports fresh stores and no state leaks from the
 * one before. The bridge has to be in place before initialize, or later events would find no
 * listeners.
 */
async function startWindow() {
  vi.resetModules();
  const bridge = standInBridge();
  const { useStartupStore } = await import('./startup-store');
  const { useLibraryScanStore } = await import('../library/library-scan-store');
  useStartupStore.getState().initialize();
  useLibraryScanStore.getState().initialize();
  // Fills the report up from the idle one, so scanning is off unless a test turns it on.
  const scan = (progress: Partial<LibraryScanProgress>) =>
    bridge.send('library:scanProgress', { ...IDLE_LIBRARY_SCAN, ...progress });
  const scanStarts = () => bridge.invoke.mock.calls.filter(([channel]) => channel === 'library:scanStart').length;
  return { ...bridge, scan, scanStarts, state: useStartupStore.getState, setState: useStartupStore.setState };
}

const phase = (name: string, stepNumber: number) => ({ phase: name, stepNumber, totalSteps: 4 });

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

// No bridge is set up here, as in a plain browser.
test('outside the application start-up counts as over', async () => {
  vi.resetModules();
  const { useStartupStore } = await import('./startup-store');
  useStartupStore.getState().initialize();
  expect(useStartupStore.getState().isStartupComplete).toBe(true);
});

describe('the import of a DJ program', () => {
  const history = (playsProcessed: number) => ({ djApp: 'serato', stage: 'history', progress: 50, playsProcessed });

  test('updates the window with the first and the last of a burst of reports', async () => {
    const { send, state } = await startWindow();
    for (let plays = 1; plays <= 10; plays++) send('dj:serato:sync-progress', history(plays));
    // The first report goes through at once; the other nine wait, and only the newest of them is
    // kept.
    expect(state().djSyncProgress?.playsProcessed).toBe(1);
    vi.advanceTimersByTime(100);
    expect(state().djSyncProgress).toMatchObject({ playsProcessed: 10, djAppName: 'Serato DJ' });
  });

  test('has ended when its end was told, whatever report was still waiting', async () => {
    const { send, state } = await startWindow();
    send('dj:serato:sync-progress', history(1));
    send('dj:serato:sync-progress', history(2));
    expect(state().historyImport.running).toBe(true);
    // The second report is still held back here. If it were let through after the end, it would
    // set running again.
    send('dj:history:sync-complete', { historyEntriesImported: 12 });
    vi.advanceTimersByTime(500);
    const { running, lastCompletedAt } = state().historyImport;
    expect({ running, lastCompletedAt }).toEqual({ running: false, lastCompletedAt: expect.any(Number) });

    // An import that brought nothing new keeps the old time. The fake clock has moved 500 ms
    // since, so a newly taken time would differ.
    send('dj:history:sync-complete', { historyEntriesImported: 0 });
    expect(state().historyImport.lastCompletedAt).toBe(lastCompletedAt);
  });
});

describe('the overlay over a scan of new folders', () => {
  test('goes away at once when the scan is refused', async () => {
    const { invoke, state, send } = await startWindow();
    send('startup:phase-update', phase('complete', 4));
    invoke.mockResolvedValue(false);
    await state().scanNewFolders();
    expect(state().scanOverlayVisible).toBe(false);
  });

  test('stays for the folders that came while it ran, and goes after their scan', async () => {
    const { invoke, state, send, scan, scanStarts } = await startWindow();
    send('startup:phase-update', phase('complete', 4));
    // Holds the resolver of the latest request, so that the test decides when the main process
    // answers.
    let endScan = (_done: boolean) => {};
    invoke.mockImplementation(() => new Promise<boolean>((resolve) => (endScan = resolve)));

    void state().scanNewFolders([3]);
    scan({ scanning: true, phase: 'folders' });
    // Folder 4 comes during the scan of folder 3, so it has to wait and no second request goes
    // out.
    void state().scanNewFolders([4]);
    expect(scanStarts()).toBe(1);

    scan({ phase: 'complete' });
    // The main process takes the next scan only after it has answered this one.
    await vi.advanceTimersByTimeAsync(0);
    // The scan is reported as complete, but its request is still unanswered.
    expect(scanStarts()).toBe(1);
    endScan(true);
    await vi.advanceTimersByTimeAsync(0);
    expect(scanStarts()).toBe(2);
    expect(invoke).toHaveBeenLastCalledWith('library:scanStart', [4]);
    expect(state().scanOverlayVisible).toBe(true);

    // The second request is never answered: the report of its end is enough to take the overlay
    // away.
    scan({ scanning: true, phase: 'folders' });
    scan({ phase: 'complete' });
    expect(state().scanOverlayVisible).toBe(false);
  });

  test('appears after start-up for folders that were added during it', async () => {
    const { state, send, scanStarts } = await startWindow();
    state().setPendingFolderAdds(true);
    send('startup:phase-update', phase('dj-sync', 4));
    // Start-up is still running, so the pending folders must wait for its last phase.
    expect(scanStarts()).toBe(0);
    send('startup:phase-update', phase('complete', 4));
    expect(scanStarts()).toBe(1);
    expect(state().scanOverlayVisible).toBe(true);
  });
});
