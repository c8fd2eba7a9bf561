/*
 * Checks that the preferences store keeps, fills in and expires its state. A Map plays the local
 * storage, and openStore plays a start of the application, so two calls within a test show what
 * survives a restart. The Map is emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const stored = new Map<string, string>();

/**
 * The store is made when its module is evaluated, so the reset lets the next import read the
 * storage again.
 */
async function openStore() {
  vi.resetModules();
  return (await import('./user-preferences')).useUserPreferencesStore.getState;
}

beforeEach(() => {
  stored.clear();
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  };
  vi.stubGlobal('window', { localStorage });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('menu groups are open until they are closed, one by one, and stay so after a restart', async () => {
  const preferences = await openStore();
  preferences().toggleNavigationGroup('library');
  preferences().setNavigationPreference({ groupStates: { playlists: false } });
  expect((await openStore())().navigation.groupStates).toEqual({ library: false, playlists: false });
});

test('preferences of an earlier version are kept, and what they lack has its default', async () => {
  // Version 1 differs from the store's 2, so this state goes through migrate.
  stored.set('user-preferences', JSON.stringify({ state: { djPoolOnboardingSeen: true }, version: 1 }));
  const { djPoolOnboardingSeen, navigation } = (await openStore())();
  expect({ djPoolOnboardingSeen, navigation }).toEqual({
    djPoolOnboardingSeen: true,
    navigation: { sidebarOpen: true, groupStates: {} },
  });
});

test('the reorder warning rests for thirty days', async () => {
  vi.useFakeTimers();
  const preferences = await openStore();
  preferences().dismissReorderWarningFor30Days();
  // One millisecond short of the limit the warning still rests; at the limit itself it is due, and
  // asking resets the expiry to 0.
  vi.advanceTimersByTime(30 * 86_400_000 - 1);
  expect(preferences().shouldShowReorderWarning()).toBe(false);
  vi.advanceTimersByTime(1);
  expect(preferences().shouldShowReorderWarning()).toBe(true);
  expect(preferences().reorderWarningExpiresAt).toBe(0);
});
