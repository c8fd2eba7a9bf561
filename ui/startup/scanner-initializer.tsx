import { useLayoutEffect } from 'react';
import { useAuthStore } from '../accounts/auth-store';
import { needsEmailVerification } from '../accounts/user-profile';
import { askMain } from '../kit/ask-main';
import { useLibraryScanStore } from '../library/library-scan-store';

/**
 * Tells the main process who is signed in, which opens its gate for all other requests and starts its work. It stands
 * before the pages, and in a layout effect, so that it goes out ahead of everything that they ask for when they appear;
 * and outside them, so that a page that fails does not leave the user before a start-up that never begins.
 */
export function ScannerInitializer() {
  const userId = useAuthStore(({ user }) => (user && !needsEmailVerification(user) ? user.id : undefined));

  useLayoutEffect(() => {
    if (userId === undefined || !globalThis.RendererBridge) return;
    const { setRendererReady, initialize } = useLibraryScanStore.getState();
    let isCurrent = true;

    askMain('renderer:ready', { appUserId: userId })
      .then(() => {
        if (!isCurrent) return;
        console.log('[ScannerInitializer] Renderer ready signal sent to main process (user authenticated)');
        setRendererReady(true);
        initialize();
      })
      .catch((error) => console.error('[ScannerInitializer] Failed to send renderer ready signal:', error));
    return () => {
      isCurrent = false;
      setRendererReady(false);
    };
  }, [userId]);

  return null;
}
