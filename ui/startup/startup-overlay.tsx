import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Fade from '@mui/material/Fade';
import GlobalStyles from '@mui/material/GlobalStyles';
import Portal from '@mui/material/Portal';
import Stack from '@mui/material/Stack';
import { keyframes, ThemeProvider } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { type ComponentType, type ReactNode, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import logoUrl from '../../assets/icons/harbenlow.svg';
import { useAuthStore } from '../accounts/auth-store';
import { useAppConfig } from '../config/app-config';
import { useLastShown } from '../kit/dialogs/use-last-shown';
import { buildTheme } from '../kit/theme/theme-customization';
import { FolderSetupView } from './folder-setup-view';
import { overlayMode, type StartupOverlayMode } from './overlay-mode';
import { PostAddScanView } from './post-add-scan-view';
import { StartupProgressView } from './startup-progress-view';
import { useStartupStore } from './startup-store';

const AUTH_INIT_TIMEOUT_MS = 20_000;

const OVERLAY_LAYER = 2000;

const VIEWS: Record<StartupOverlayMode, ComponentType | null> = {
  loading: () => <CircularProgress size={24} />,
  hidden: null,
  setup: FolderSetupView,
  'startup-scan': StartupProgressView,
  'post-add-scan': PostAddScanView,
};

const breathe = keyframes({ '0%, 100%': { opacity: 1 }, '50%': { opacity: 0.7 } });

/** Covers the whole window while the application gets ready for the user. */
export function StartupOverlay() {
  const startup = useStartupStore();
  const user = useAuthStore((state) => state.user);
  const mode = overlayMode(startup, { isWaitingForAuth: useIsWaitingForAuth(), user });
  const isShown = mode !== 'hidden';
  useInertPage(isShown);
  // The page was dark for this overlay. From now on it has the colours of the theme.
  useLayoutEffect(() => void document.documentElement.style.removeProperty('background'), []);
  const View = VIEWS[useLastShown(isShown ? mode : undefined) ?? mode];

  return (
    <DarkTheme>
      {/* What goes wrong here is told here. */}
      {isShown && <GlobalStyles styles={{ 'body .notistack-SnackbarContainer': { zIndex: OVERLAY_LAYER + 3 } }} />}
      <Portal>
        {/* There from the first frame, so that the window stays as dark as it opened. */}
        <Fade in={isShown} appear={false} timeout={300} unmountOnExit>
          <Stack
            component="main"
            spacing={5}
            sx={{
              position: 'fixed',
              inset: 0,
              zIndex: OVERLAY_LAYER,
              alignItems: 'center',
              // The icon keeps its place whatever stands below it.
              paddingTop: 'max(24px, calc(50vh - 240px))',
              overflowY: 'auto',
              color: 'text.primary',
              backgroundColor: '#121212',
              ...(!isShown && { pointerEvents: 'none' }),
            }}
          >
            <Stack spacing={2} sx={{ alignItems: 'center', animation: `${breathe} 5s ease-in-out infinite` }}>
              <Box component="img" src={logoUrl} alt="" width={120} />
              <Typography component="span" variant="h4" sx={{ letterSpacing: '0.3em', marginRight: '-0.3em' }}>
                HARBENLOW
              </Typography>
            </Stack>
            {View && <View />}
          </Stack>
        </Fade>
      </Portal>
    </DarkTheme>
  );
}

/** True until it is known who is signed in, or until waiting any longer would only keep the window shut. */
function useIsWaitingForAuth(): boolean {
  const isInitialized = useAuthStore((state) => state.isInitialized);
  const [hasTimedOut, setHasTimedOut] = useState(false);

  useEffect(() => {
    if (isInitialized) return;
    const timer = setTimeout(() => {
      console.warn(
        `[StartupOverlay] Auth initialization timed out after ${AUTH_INIT_TIMEOUT_MS}ms — falling back to hidden`,
      );
      setHasTimedOut(true);
    }, AUTH_INIT_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isInitialized]);

  return !isInitialized && !hasTimedOut;
}

/** What the overlay covers is out of the keyboard's reach too. */
function useInertPage(isInert: boolean): void {
  useLayoutEffect(() => {
    (document.getElementById('root') as HTMLElement).inert = isInert;
  }, [isInert]);
}

/** The overlay is dark in either scheme, and what it opens lies above it. */
function DarkTheme({ children }: { children: ReactNode }) {
  const { presetColor, fontFamily, themeDirection } = useAppConfig();
  const theme = useMemo(() => {
    const dark = buildTheme({ mode: 'dark', presetColor, fontFamily, themeDirection }, { cssVariables: false });
    dark.zIndex = { ...dark.zIndex, modal: OVERLAY_LAYER + 1, tooltip: OVERLAY_LAYER + 2 };
    return dark;
  }, [presetColor, fontFamily, themeDirection]);
  return <ThemeProvider theme={theme}>{children}</ThemeProvider>;
}
