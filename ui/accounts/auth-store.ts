import { create, type StoreApi } from 'zustand';
import { subscribeWithSelector } from 'zustand/middleware';
import { keepInBrowser, keptText } from '../config/browser-storage';
import { analytics } from '../services/analytics';
import { queryClient } from '../services/query-client';
import type { UserProfile } from './user-profile';

export interface AuthState {
  isLoggedIn: boolean;
  /** The account service has told at least once who is signed in, or that nobody is. */
  isInitialized: boolean;
  user: UserProfile | null;
  /** An account operation is running; "google" while it waits for the Google window. */
  loading: boolean | 'google';
  /** What went wrong in the last account operation, in words for the user. */
  error: string | null;
}

interface AuthActions {
  setLoading(loading: AuthState['loading']): void;
  setError(message: string): void;
  clearError(): void;
  login(user: UserProfile): void;
  logout(): void;
  updateProfile(fields: Partial<UserProfile>): void;
  setRememberMe(rememberMe: boolean): void;
  initialize(): void;
}

/** Who is signed in. Only the auth service fills it; everything in the window reads it. */
export const useAuthStore = create<AuthState & AuthActions>()(
  subscribeWithSelector((set) => ({
    isLoggedIn: false,
    isInitialized: false,
    user: null,
    loading: false,
    error: null,

    setLoading: (loading) => set(loading ? { loading, error: null } : { loading }),
    setError: (error) => set({ loading: false, error }),
    clearError: () => set({ error: null }),
    login: (user) => set({ isLoggedIn: true, isInitialized: true, loading: false, error: null, user }),
    logout: () => set({ isLoggedIn: false, isInitialized: true, loading: false, error: null, user: null }),
    updateProfile: (fields) =>
      set(({ user }) => ({ loading: false, error: null, user: user && { ...user, ...fields } })),
    setRememberMe: (rememberMe) => set(({ user }) => ({ user: user && { ...user, rememberMe } })),
    initialize: () => set({ isInitialized: true, loading: false }),
  })),
);

useAuthStore.subscribe(
  ({ user }) => user,
  (user) => analytics.setUser(user),
);

/** Hears when somebody else signs in than the one before: what the window still knows of that user is not for them. */
export function onOtherUser(forget: () => void): void {
  let lastId = useAuthStore.getState().user?.id;
  useAuthStore.subscribe(
    ({ user }) => user?.id,
    (id) => {
      if (!id || id === lastId) return;
      if (lastId) forget();
      lastId = id;
    },
  );
}

onOtherUser(() => void queryClient.resetQueries());

interface LastingStore extends Pick<StoreApi<{ userId: string | null }>, 'getState' | 'setState'> {
  persist: { getOptions(): { name?: string }; rehydrate(): unknown };
}

/**
 * Empties a store that outlasts the application for the next user: it notes whose it is. What it held is there again for
 * the one before when they return.
 */
export function keepForOneUser(store: LastingStore, forget: () => void): void {
  const { name = '' } = store.persist.getOptions();
  useAuthStore.subscribe(
    ({ user }) => user?.id,
    (userId) => {
      const { userId: owner } = store.getState();
      if (!userId || userId === owner) return;
      if (owner) {
        keepInBrowser(`${name}/${owner}`, keptText(name) ?? '');
        forget();
      }
      const own = keptText(`${name}/${userId}`);
      if (own) {
        keepInBrowser(name, own);
        store.persist.rehydrate();
      }
      store.setState({ userId });
    },
    { fireImmediately: true },
  );
}
