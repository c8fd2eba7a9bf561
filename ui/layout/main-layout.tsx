import Box from '@mui/material/Box';
import useMediaQuery from '@mui/material/useMediaQuery';
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { Outlet, useLocation, useNavigate } from 'react-router';
import { useAuthStore } from '../accounts/auth-store';
import { RequireAuth, RequireVerifiedEmail } from '../accounts/route-guards';
import { needsEmailVerification } from '../accounts/user-profile';
import { useAppConfig } from '../config/app-config';
import { PoolViewChrome } from '../dj-pools/side-panel/pool-view-chrome';
import { usePoolSessionVerify } from '../dj-pools/use-pool-session-verify';
import { onMainEvent } from '../kit/main-events';
import { NavigationHistoryProvider } from '../kit/page/navigation-history';
import { PageHeader } from '../kit/page/page-header';
import { usePageMatches } from '../kit/page/route-handle';
import { joinSubscriptions } from '../kit/subscriptions';
import { analytics } from '../services/analytics';
import { UpdateNotifier } from '../startup/update-notifier';
import { useWishlistPoolSearch } from '../wishlist/search/use-wishlist-pool-search';
import { useWishlistBadge } from '../wishlist/use-wishlist-badge';
import { FramePlayer } from './frame-player';
import { Header } from './header/header';
import { useSideNav, WIDE_WINDOW } from './side-nav';
import { MainDrawer } from './sidebar/main-drawer';
import { usePageViews } from './use-page-views';

/** The frame of every screen that a signed-in user sees. */
export function MainLayout() {
  usePageViews();
  useMainProcessNavigation();
  useSidebarThatFitsTheWindow();
  useEffect(() => analytics.logSessionStart(), []);
  const user = useAuthStore((state) => state.user);
  const page = usePageMatches().at(-1);
  const hasOwnHeader = page?.loaderData?.hideDefaultBreadcrumb || page?.handle?.hideDefaultBreadcrumb;

  return (
    <RequireAuth>
      <RequireVerifiedEmail>
        {user && !needsEmailVerification(user) && (
          <NavigationHistoryProvider>
            <Box sx={{ display: 'flex', width: '100%' }}>
              <Header />
              <MainDrawer />
              <MainContentArea>
                {!hasOwnHeader && <PageHeader />}
                <Outlet />
              </MainContentArea>
              <FramePlayer />
              {globalThis.RendererBridge && <UpdateNotifier />}
              {globalThis.RendererBridge && <PoolRoutines />}
            </Box>
          </NavigationHistoryProvider>
        )}
      </RequireVerifiedEmail>
    </RequireAuth>
  );
}

/** What goes on with record pools and the wishlist whatever page is shown. */
function PoolRoutines() {
  usePoolSessionVerify();
  useWishlistPoolSearch();
  useWishlistBadge();
  return <PoolViewChrome />;
}

/** Around the header's controls, and the line that they take of the page. Pixels. */
const HEADER_GAP = 16;
const HEADER_LINE = 60;

const ROOM_FOR_CARDS = { content: '""', flex: 'none', height: 'var(--floating-cards-height, 0px)' };

/** As tall as the window, and scrolling by itself, so that everything around it stays in place. */
export function MainContentArea({ children }: { children: ReactNode }) {
  const area = useRef<HTMLElement>(null);
  const { pathname } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins at its top.
  useLayoutEffect(() => {
    // The braces matter: newer engines return a promise, which React would take for a clean-up function.
    area.current?.scrollTo(0, 0);
  }, [pathname]);

  return (
    <Box
      ref={area}
      component="main"
      sx={{
        display: 'flex',
        flexDirection: 'column',
        flexGrow: 1,
        minWidth: 0,
        height: { xs: 'calc(100vh - 48px)', lg: '100vh' },
        marginTop: { xs: '48px', lg: 0 },
        paddingTop: { xs: 1, lg: 2 },
        paddingInline: { xs: 1, lg: 2 },
        paddingBottom: 'var(--media-player-height, 0px)',
        // What the Tab key comes to is scrolled clear of the header and the player.
        scrollPaddingBlock: {
          xs: '8px var(--media-player-height, 0px)',
          lg: `${HEADER_LINE}px var(--media-player-height, 0px)`,
        },
        transition: 'padding-bottom 0.3s ease-in-out',
        overflow: 'hidden auto',
        '& .main-table': { marginBottom: '32px' },
        // It would shrink and cut off its content, instead of letting the page scroll.
        '& > .MuiCard-root': { flexShrink: 0 },
        // Its end can be scrolled out from under the cards in the window's corner, also that of a page which just fits.
        // Pages of one table stay as they are.
        containerType: 'scroll-state',
        '@container scroll-state(scrollable: y)': { '&::after': ROOM_FOR_CARDS },
        '&:has(> :is(.MuiCard-root, .MuiTypography-root):last-child)::after': ROOM_FOR_CARDS,
        // The header lies over the first line of the page. What scrolls up goes under it, and leaves its buttons alone.
        '@container scroll-state(scrollable: top)': {
          '&::before': {
            content: '""',
            display: { xs: 'none', lg: 'block' },
            flex: 'none',
            position: 'sticky',
            top: -HEADER_GAP,
            zIndex: 3,
            height: HEADER_LINE,
            marginTop: `${-HEADER_GAP}px`,
            marginBottom: `${HEADER_GAP - HEADER_LINE}px`,
            marginInline: `${-HEADER_GAP}px`,
            backgroundColor: 'background.default',
          },
        },
      }}
    >
      {children}
    </Box>
  );
}

/** The pages that the main process opens: from the menu, and when the user clicks a notice of the system. */
function useMainProcessNavigation(): void {
  const navigate = useNavigate();

  useEffect(() => {
    return joinSubscriptions([
      onMainEvent('navigate', (path) => void navigate(path)),
      onMainEvent('open-settings', () => void navigate('/settings')),
      onMainEvent('support:navigate', () => void navigate('/support')),
      onMainEvent('dj:pools:wishlist:navigate', () => void navigate('/music/wishlist')),
    ]);
  }, [navigate]);
}

function useSidebarThatFitsTheWindow(): void {
  const isWide = useMediaQuery(WIDE_WINDOW);
  const toggle = useSideNav((state) => state.toggle);
  const { miniDrawer } = useAppConfig();

  useEffect(() => {
    if (!miniDrawer) toggle({ isOpen: isWide });
  }, [isWide, miniDrawer, toggle]);
}
