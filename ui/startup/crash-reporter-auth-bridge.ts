import { useAuthStore } from '../accounts/auth-store';
import { askMain } from '../kit/ask-main';

/** Keeps the main process's crash reports told who is signed in. Returns the way to stop. */
export function crashReporterAuthBridge(): () => void {
  return useAuthStore.subscribe(
    ({ user }) => user?.id,
    (appUserId) => {
      askMain('ipc:crash-reporter:set-user', { appUserId }).catch((error) =>
        console.warn('[crashReporterAuthBridge] Failed to push uid to main:', error),
      );
    },
  );
}
