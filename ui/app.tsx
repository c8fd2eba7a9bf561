import { QueryClient, QueryClientProvider, useQueryClient } from '@tanstack/react-query';
import { ReactQueryDevtools } from '@tanstack/react-query-devtools';
import { SnackbarProvider } from 'notistack';
import { useEffect } from 'react';
import { RouterProvider } from 'react-router/dom';
import { FloatingCardCorner } from './kit/floating-card';
import { ThemeCustomization } from './kit/theme/theme-customization';
import { useLibraryScanStore } from './library/library-scan-store';
import { ReclaimDiskSpaceNotice } from './library/reclaim-space/reclaim-disk-space-notice';
import { LocaleProvider } from './locales/locale-provider';
import { appRouter } from './routes';
import { crashReporterAuthBridge } from './startup/crash-reporter-auth-bridge';
import { followDeepLinks } from './startup/deep-links';
import { ScanProgressCard } from './startup/scan-progress-card';
import { ScannerInitializer } from './startup/scanner-initializer';
import { StartupOverlay } from './startup/startup-overlay';
import { useStartupStore } from './startup/startup-store';

/** Most answers come from the main process, which is there without a network and does not change its mind. */
const queryClient = new QueryClient({
  defaultOptions: { queries: { networkMode: 'always', retry: false }, mutations: { networkMode: 'always' } },
});

export function App() {
  const { initialize, isStartupComplete } = useStartupStore();
  useEffect(() => initialize(), [initialize]);
  useEffect(() => crashReporterAuthBridge(), []);
  useEffect(() => followDeepLinks((path) => void appRouter.navigate(path)), []);

  return (
    <ThemeCustomization>
      <LocaleProvider>
        <QueryClientProvider client={queryClient}>
          {/* Only a development run has it. */}
          <ReactQueryDevtools />
          <AnalyticsCacheInvalidator />
          <SnackbarProvider
            maxSnack={3}
            autoHideDuration={3000}
            anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
          >
            <ScannerInitializer />
            <RouterProvider router={appRouter} />
            {isStartupComplete && (
              <FloatingCardCorner>
                <ScanProgressCard />
                <ReclaimDiskSpaceNotice onViewDeleted={() => void appRouter.navigate('/music/deleted-files')} />
              </FloatingCardCorner>
            )}
            <StartupOverlay />
          </SnackbarProvider>
        </QueryClientProvider>
      </LocaleProvider>
    </ThemeCustomization>
  );
}

/** A scan changes what the library's statistics say: they are fetched again. */
function AnalyticsCacheInvalidator() {
  const client = useQueryClient();
  useEffect(
    () =>
      useLibraryScanStore.getState().subscribeToScanComplete('analytics-cache-invalidator', async () => {
        console.log('📊 Library scan completed - invalidating analytics cache...');
        await client.invalidateQueries({ queryKey: ['analytics'] });
        console.log('✅ Analytics cache invalidated');
      }),
    [client],
  );
  return null;
}
