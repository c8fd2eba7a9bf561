/*
 * Checks what reaches the analytics service: event names with their parameters, user identity and
 * library size. Each test gets a new, connected Analytics with a mocked service, an in-memory
 * localStorage and a clock that moves only when a test advances it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Analytics, type AnalyticsService, getLibrarySizeBucket, withUsageEvents } from './analytics';

const storage = new Map<string, string>();
vi.stubGlobal('localStorage', {
  // Like the real localStorage, gives null for a missing key.
  getItem: (key: string) => storage.get(key) ?? null,
  setItem: (key: string, value: string) => storage.set(key, value),
});
vi.useFakeTimers({ now: Date.parse('2025-03-07T12:00:00Z') });

const service = { logEvent: vi.fn(), setUserId: vi.fn(), setUserProperties: vi.fn() } satisfies AnalyticsService;
let analytics: ReturnType<typeof withUsageEvents>;

// The user and the time of the last library count live in the instance, so a shared one would
// carry them from test to test.
beforeEach(async () => {
  storage.clear();
  vi.clearAllMocks();
  analytics = withUsageEvents(new Analytics());
  await analytics.initialize(async () => service);
});

const user = { id: 'kim', djTypes: ['House', 'Techno'], createdAt: '2024-05-01T10:00:00Z' };

test('each event carries the parameters that were given', () => {
  analytics.logAuthEvent('logout');
  analytics.logAuthEvent('login', 'google');
  analytics.logFolderAdd('C:\\Music\\House');
  analytics.logFolderAdd('');
  analytics.logUpdateAvailable('');
  analytics.logGenreRemoveAll(0);
  analytics.logPlayerVolumeChange(0.456);
  // A count of 0 is kept, while an empty version is left out. The folder is cut to its last step,
  // with "folder" for an empty path, and the volume becomes a rounded percentage: 0.456 gives 46.
  expect(service.logEvent.mock.calls).toEqual([
    ['auth_logout', undefined],
    ['auth_login', { method: 'google' }],
    ['library_folder_add', { folder_name: 'House' }],
    ['library_folder_add', { folder_name: 'folder' }],
    ['app_update_available', {}],
    ['genre_remove_all', { count: 0 }],
    ['player_volume_change', { volume: 46 }],
  ]);
});

test('without the hosted service events go nowhere and nothing fails', async () => {
  const unconnected = withUsageEvents(new Analytics());
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // The failed connection is caught and logged inside initialize, so this await does not throw.
  await unconnected.initialize(() => Promise.reject(new Error('blocked')));
  unconnected.logPlayerPlay();
  unconnected.updateLibraryTrackCount(7);
  expect(service.logEvent).not.toHaveBeenCalled();
});

test('a session start counts itself and the days since the last', () => {
  analytics.logSessionStart();
  // 36 hours are one and a half days, which are rounded down to 1.
  vi.advanceTimersByTime(36 * 3_600_000);
  analytics.logSessionStart();
  expect(service.logEvent.mock.calls).toEqual([
    ['session_start_custom', { session_count: 1 }],
    ['session_start_custom', { session_count: 2, days_since_last_visit: 1 }],
  ]);
});

test('the identity follows who is signed in, and not each change of the record', () => {
  analytics.setUser(user);
  // Same id, so nothing is sent, although the record differs.
  analytics.setUser({ ...user, djTypes: [] });
  analytics.setUser(null);
  expect(service.setUserId.mock.calls).toEqual([['kim'], ['']]);
  expect(service.setUserProperties.mock.calls).toEqual([[{ dj_types: 'House,Techno', signup_date: '2024-05-01' }]]);
});

test('the size of the library is sent at most every five minutes', () => {
  // The calls fall at 0, 299 and 300 seconds. The second is too early; the third is exactly at the
  // limit and goes through.
  for (const wait of [0, 299_000, 1_000]) {
    vi.advanceTimersByTime(wait);
    analytics.updateLibraryTrackCount(5000);
  }
  expect(service.setUserProperties).toHaveBeenCalledTimes(2);
  expect([4999, 5000, 119_999, 120_000].map(getLibrarySizeBucket)).toEqual(['xsmall', 'small', 'xlarge', 'insane']);
});
