/*
 * Checks when the store picks a DJ program by itself, with a fake bridge that hands out the counts
 * and passes on the events a test sends. The store module subscribes while it is imported and
 * keeps a flag outside the store, so a fresh copy is loaded once the fake is in place. Set counts
 * before calling send, and await settle before reading the selection.
 */
import { beforeEach, expect, test, vi } from 'vitest';

let send: (channel: string, payload: unknown) => void;
let counts: { slug: string; name: string; cuePointCount: number }[];
let store: typeof import('./dj-preferences-store').useDjPreferencesStore;

/** Every test is a window of its own. */
beforeEach(async () => {
  vi.resetModules();
  for (const line of ['log', 'warn'] as const) vi.spyOn(console, line).mockImplementation(() => {});
  const listeners = new Map<string, ((payload: unknown) => void)[]>();
  send = (channel, payload) => {
    for (const listener of listeners.get(channel) ?? []) listener(payload);
  };
  const ipc = {
    on: (channel: string, listener: (payload: unknown) => void) =>
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    off: () => {},
    invoke: async () => counts,
  };
  vi.stubGlobal('RendererBridge', { ipc });
  ({ useDjPreferencesStore: store } = await import('./dj-preferences-store'));
});

const selected = () => store.getState().selectedDjApp;
/**
 * A timer runs after the promise callbacks already waiting, so the faked request and the state
 * change behind it are done by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

test('the program with the most cue points is shown until the user picks another one or none', async () => {
  counts = [{ slug: 'virtualdj', name: 'VirtualDJ', cuePointCount: 0 }];
  send('startup:phase-update', { phase: 'complete' });
  await settle();
  expect(selected()).toBeNull();

  counts = [{ slug: 'virtualdj', name: 'VirtualDJ', cuePointCount: 7 }];
  // Cue points are there, but this phase is not 'complete', so nothing is picked yet.
  send('startup:phase-update', { phase: 'dj-sync' });
  await settle();
  expect(selected()).toBeNull();
  send('dj:sync:complete', { cuePointsImported: 7 });
  await settle();
  expect(selected()).toBe('virtualdj');

  // Choosing none clears the user's mark, yet the module still remembers its own earlier pick, so
  // the next 'complete' leaves the selection empty.
  store.getState().setSelectedDjApp(null);
  send('startup:phase-update', { phase: 'complete' });
  await settle();
  expect(selected()).toBeNull();
  store.getState().setSelectedDjApp('djay');
  send('dj:sync:complete', { cuePointsImported: 1 });
  await settle();
  expect(selected()).toBe('djay');
});
