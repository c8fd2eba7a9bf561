/*
 * Keeps small choices of the user in a persisted zustand store. Actions write with set, and
 * persist then saves the state under one key; when the store is created, the saved state is read
 * back and laid over the defaults. Changes to navigation pass through setNavigationPreference,
 * which merges the group states. shouldShowReorderWarning and getHomeTimeZone answer a question
 * but can also write to the store.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from './browser-storage';
import { withDefaults } from './with-defaults';

const THIRTY_DAYS_MS = 30 * 86_400_000;

interface NavigationPreference {
  sidebarOpen: boolean;
  /** By the id of a menu group; one without an entry is open. */
  groupStates: Record<string, boolean>;
}

const DEFAULT_NAVIGATION: NavigationPreference = { sidebarOpen: true, groupStates: {} };

interface UserPreferences {
  reorderWarningDismissed: boolean;
  /**
   * Milliseconds since the epoch; 0 while nothing is dismissed.
   */
  reorderWarningExpiresAt: number;
  /**
   * A single version, compared for equality: after "1.6.0" is dismissed, any other version shows
   * the changelog again.
   */
  changelogDismissedVersion: string;
  djPoolOnboardingSeen: boolean;
  wishlistNoPoolBannerDismissed: boolean;
  homeTimeZone: string | null;
  navigation: NavigationPreference;

  shouldShowReorderWarning(): boolean;
  dismissReorderWarningFor30Days(): void;
  clearReorderWarningPreference(): void;
  shouldShowChangelog(version: string): boolean;
  dismissChangelog(version: string): void;
  markDjPoolOnboardingSeen(): void;
  dismissWishlistNoPoolBanner(): void;
  /** The time zone of the first time somebody asked: it stays when the user travels. */
  getHomeTimeZone(): string;
  setHomeTimeZone(name: string): void;
  setNavigationPreference(preference: Partial<NavigationPreference>): void;
  toggleNavigationGroup(id: string): void;
  setSidebarOpen(open: boolean): void;
}

export const systemTimeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';

/** The user's small preferences. They belong to this computer and outlive a sign-out. */
export const useUserPreferencesStore = create<UserPreferences>()(
  persist(
    (set, get) => ({
      reorderWarningDismissed: false,
      reorderWarningExpiresAt: 0,
      changelogDismissedVersion: '',
      djPoolOnboardingSeen: false,
      wishlistNoPoolBannerDismissed: false,
      homeTimeZone: null,
      navigation: DEFAULT_NAVIGATION,

      // The dismissal lapses when somebody asks, not by a timer. An expiry equal to the present
      // moment counts as over, and both fields are then cleared, so the next call ends at the
      // first check.
      shouldShowReorderWarning: () => {
        const { reorderWarningDismissed, reorderWarningExpiresAt, clearReorderWarningPreference } = get();
        if (!reorderWarningDismissed) return true;
        if (reorderWarningExpiresAt > Date.now()) return false;
        clearReorderWarningPreference();
        return true;
      },
      dismissReorderWarningFor30Days: () =>
        set({ reorderWarningDismissed: true, reorderWarningExpiresAt: Date.now() + THIRTY_DAYS_MS }),
      clearReorderWarningPreference: () => set({ reorderWarningDismissed: false, reorderWarningExpiresAt: 0 }),
      shouldShowChangelog: (version) => get().changelogDismissedVersion !== version,
      dismissChangelog: (version) => set({ changelogDismissedVersion: version }),
      markDjPoolOnboardingSeen: () => set({ djPoolOnboardingSeen: true }),
      dismissWishlistNoPoolBanner: () => set({ wishlistNoPoolBannerDismissed: true }),
      getHomeTimeZone: () => {
        const { homeTimeZone } = get();
        if (homeTimeZone) return homeTimeZone;
        const systemZone = systemTimeZone();
        set({ homeTimeZone: systemZone });
        return systemZone;
      },
      setHomeTimeZone: (homeTimeZone) => set({ homeTimeZone }),
      // A plain spread would replace the whole map of group states, so it is merged apart: {
      // library: false } and then { playlists: false } leaves both closed. A preference without
      // groupStates adds nothing there.
      setNavigationPreference: (preference) =>
        set(({ navigation }) => ({
          navigation: {
            ...navigation,
            ...preference,
            groupStates: { ...navigation.groupStates, ...preference.groupStates },
          },
        })),
      // The missing entry of an untouched group is read as true, so its first toggle stores false.
      toggleNavigationGroup: (id) => {
        const open = get().navigation.groupStates[id] ?? true;
        get().setNavigationPreference({ groupStates: { [id]: !open } });
      },
      setSidebarOpen: (sidebarOpen) => get().setNavigationPreference({ sidebarOpen }),
    }),
    {
      name: 'user-preferences',
      storage: browserStorage(),
      version: 2,
      // The preferences of an earlier version count, too.
      migrate: (stored) => stored,
      // The actions are not in the saved JSON and come from current. The shallow merge that
      // persist uses by default would take over a saved value of the wrong kind; withDefaults
      // keeps the default for it.
      merge: (stored, current) => withDefaults(current, stored),
      onRehydrateStorage: () => (_state, error) => {
        if (error) console.warn('Error rehydrating user preferences from localStorage:', error);
      },
    },
  ),
);
