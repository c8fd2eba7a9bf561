/*
 * Plays the part of the page towards a real handshake, real request handlers and a real
 * orchestrator, with only the steps made up. A sign-in is a `renderer:ready` request, a reload is
 * a call of `pageLoads`, and the result is read from the phases sent to the test window. The
 * start-up runs in the background after the request is answered, so the tests advance the fake
 * clock by 0 ms to let its promises settle before they look.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StartupPhaseUpdate } from '../../common/shell';
import { installTestShell, type TestShell, type TestWindow } from '../../platform/testing';
import { setupShellHandlers } from './shell-requests';
import { StartupHandshake } from './startup-handshake';
import type { StartupSteps } from './startup-orchestrator';

let shell: TestShell;
let window: TestWindow;

beforeEach(async () => {
  vi.useFakeTimers();
  shell = installTestShell();
  window = (await shell.windows.create({ width: 1200, height: 800 })) as TestWindow;
});

afterEach(() => {
  vi.useRealTimers();
});

function begin(steps: StartupSteps): StartupHandshake {
  const startup = new StartupHandshake(steps);
  setupShellHandlers(startup);
  return startup;
}

const signIn = () => shell.invoke('renderer:ready', { appUserId: 'user-1' });
const phases = () => (window.payloads('startup:phase-update') as StartupPhaseUpdate[]).map(({ phase }) => phase);

test('the start-up runs once, however often the page reports itself, and a later page is told that it is complete', async () => {
  const scanLibrary = vi.fn(async () => true);
  const startup = begin({ scanLibrary });
  expect(await signIn()).toEqual({ success: true });
  await signIn();
  await vi.advanceTimersByTimeAsync(0);
  startup.pageLoads();
  await signIn();
  expect(scanLibrary).toHaveBeenCalledTimes(1);
  // The first 'complete' ends the sequence. The second comes from the sign-in after the reload,
  // sent through the orchestrator that was kept.
  expect(phases().slice(-2)).toEqual(['complete', 'complete']);
});

test('a page that loads again before the start-up is complete gets a new one', async () => {
  let finishCheck = () => {};
  const checkForUpdates = vi.fn(
    () =>
      new Promise<void>((resolve) => {
        // Each check puts its own resolver here, so the first must be saved before the second
        // sign-in replaces it.
        finishCheck = resolve;
      }),
  );
  const startup = begin({ checkForUpdates });
  await signIn();
  await vi.advanceTimersByTimeAsync(0);
  const finishFirst = finishCheck;
  startup.pageLoads();
  await signIn();
  await vi.advanceTimersByTimeAsync(0);
  // The old check ends after its orchestrator was stopped, so that sequence neither sends another
  // phase nor marks the start-up as completed.
  finishFirst();
  await vi.advanceTimersByTimeAsync(0);
  expect(phases()).toEqual(['checking-updates', 'checking-updates']);
  finishCheck();
  await vi.advanceTimersByTimeAsync(0);
  expect(phases().at(-1)).toBe('complete');
});

test('without a sign-in only what needs no user starts, and the rest follows when one comes', async () => {
  const steps = {
    checkForUpdates: vi.fn(),
    offerUpdate: vi.fn(),
    startVolumeMonitoring: vi.fn(),
    scanLibrary: vi.fn(async () => true),
  };
  begin(steps).armTimeout();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(steps.checkForUpdates).not.toHaveBeenCalled();
  expect(steps.offerUpdate).toHaveBeenCalledTimes(1);
  expect(steps.startVolumeMonitoring).toHaveBeenCalledTimes(1);
  expect(steps.scanLibrary).not.toHaveBeenCalled();
  // The timeout created no orchestrator, so this sign-in still starts the whole sequence.
  await signIn();
  await vi.advanceTimersByTimeAsync(0);
  expect(steps.scanLibrary).toHaveBeenCalledTimes(1);
});

test.each([
  ['https://example.com/page?token=1', true],
  ['http://example.com/', true],
  ['mailto:kim@example.com', false],
  ['file:///etc/passwd', false],
  ['no address', false],
])('the link %s opens in the browser: %s', async (url, opens) => {
  begin({});
  expect(await shell.invoke('shell:openExternal', url)).toBe(opens);
  // A refused link must not reach the desktop either, which the answer alone would not show.
  expect(shell.desktop.opened).toEqual(opens ? [url] : []);
});
