/*
 * Joins the account service's operations with the state of the auth store into one object for
 * components. The operations are bound once, when the module loads, so they keep their service as
 * "this" even when a component destructures them. State and permission checks come from the store
 * at render time.
 */
import { useMemo } from 'react';
import { authService } from './auth-service';
import { useAuthStore } from './auth-store';
import { hasPermission, hasRole } from './user-profile';

/** The account operations, the same objects for every component and render. */
const operations = {
  firebaseEmailPasswordSignIn: authService.signInWithEmailAndPassword.bind(authService),
  firebaseGoogleSignIn: authService.signInWithGoogle.bind(authService),
  firebaseRegister: authService.register.bind(authService),
  logout: authService.signOut.bind(authService),
  resetPassword: authService.resetPassword.bind(authService),
  updateProfile: authService.updateProfile.bind(authService),
  linkAccount: authService.linkAccount.bind(authService),
  unlinkAccount: authService.unlinkAccount.bind(authService),
  refreshUser: authService.refreshUser.bind(authService),
};

/** Who is signed in, and everything that a screen can do about it. */
export function useAuth() {
  const { isLoggedIn, isInitialized, user, loading, error, clearError, setRememberMe } = useAuthStore();
  // The object stays the same until one of the listed store values changes, so effects may depend
  // on it. The two checks close over user and are renewed with it.
  return useMemo(
    () => ({
      ...operations,
      isLoggedIn,
      isInitialized,
      user,
      loading,
      error,
      clearError,
      setRememberMe,
      hasPermission: (permission: string) => hasPermission(user, permission),
      hasRole: (role: string | string[]) => hasRole(user, role),
    }),
    [isLoggedIn, isInitialized, user, loading, error, clearError, setRememberMe],
  );
}
