import { useLayoutEffect } from 'react';
import { useAuthStore } from '../accounts/auth-store';
import { useLibraryScanStore } from '../library/library-scan-store';

/**
 * Tells the main process who is signed in, which opens its gate for all other requests. A layout effect, so that it
 * goes out ahead of everything that the frame and its screens ask for when they appear.
 */
export function ScannerInitializer() {
  const userId = useAuthStore(({ user }) => user?.id);

  useLayoutEffect(() => {
    const ipc = globalThis.RendererBridge?.ipc;
    if (userId === undefined || !ipc) return;
    const { setRendererReady, initialize } = useLibraryScanStore.getState();
    let isCurrent = true;

    ipc
      .invoke('renderer:ready', { appUserId: userId })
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
