/*
 * Puts the whole interface together: it starts the application's long-running listeners and then
 * nests the providers around the router. Theme, language, query client and notices wrap the pages
 * as well as the floating cards, so both can use them. The pages are mounted from the first
 * render, while the progress cards wait until the startup store reports completion.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { ReactQueryDevtools } from '@tanstack/react-query-devtools';
import { SnackbarProvider } from 'notistack';
import { useEffect } from 'react';
import { RouterProvider } from 'react-router/dom';
import { FingerprintProgressCard } from './duplicates/fingerprint-progress-card';
import { FloatingCardCorner } from './kit/cards/floating-card';
import { MOST_NOTICES } from './kit/notice';
import { ThemeCustomization } from './kit/theme/theme-customization';
import { followAppliedTags } from './library/follow-applied-tags';
import { ReclaimDiskSpaceNotice } from './library/reclaim-space/reclaim-disk-space-notice';
import { LocaleProvider } from './locales/locale-provider';
import { appRouter } from './routes';
import { queryClient } from './services/query-client';
import { followStaleAnswers } from './services/stale-answers';
import { staleAnswers } from './stale-answers';
import { crashReporterAuthBridge } from './startup/crash-reporter-auth-bridge';
import { followDeepLinks } from './startup/deep-links';
import { ScanProgressCard } from './startup/scan-progress-card';
import { ScannerInitializer } from './startup/scanner-initializer';
import { StartupOverlay } from './startup/startup-overlay';
import { useStartupStore } from './startup/startup-store';
import { useTagSuggestions } from './startup/use-tag-suggestions';
import { MetadataWriteProgressCard } from './tags/metadata-write-progress-card';

export function App() {
  // Taken without a selector, so any change in the startup store renders this component again.
  const { initialize, isStartupComplete } = useStartupStore();
  // The short arrows in these effects pass on what each call returns. If that is a function, React
  // runs it as the cleanup on unmounting, so braces without a return would lose it.
  useEffect(() => initialize(), [initialize]);
  useEffect(() => followStaleAnswers(staleAnswers), []);
  useEffect(() => followAppliedTags(), []);
  useEffect(() => crashReporterAuthBridge(), []);
  // Navigates through the router object, because this component stands outside RouterProvider,
  // where useNavigate does not work.
  useEffect(() => followDeepLinks((path) => void appRouter.navigate(path)), []);
  // Runs above the providers rendered below, so this hook cannot read their contexts.
  useTagSuggestions();

  return (
    <ThemeCustomization>
      <LocaleProvider>
        <QueryClientProvider client={queryClient}>
          {/* Only a development run has it. */}
          <ReactQueryDevtools buttonPosition="top-left" />
          <SnackbarProvider
            maxSnack={MOST_NOTICES}
            autoHideDuration={3000}
            anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
            // The button that closes a notice stays beside a text of two lines.
            style={{ flexWrap: 'nowrap' }}
          >
            <ScannerInitializer />
            <RouterProvider router={appRouter} />
            {isStartupComplete && (
              <FloatingCardCorner>
                <ScanProgressCard />
                <FingerprintProgressCard />
                <MetadataWriteProgressCard />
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
