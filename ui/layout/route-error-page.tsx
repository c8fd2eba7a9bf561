/*
 * Sorts the router's error into one of two screens. A 404 response leads to the lost-playlist card
 * or to a message that there is no such page; other errors lead to a message with a retry button.
 * Retrying asks the router to load its data again, and the router's state drives the button's
 * spinner. A signed-in user also gets the header, without its sidebar toggle because no sidebar is
 * drawn here.
 */
import HomeRounded from '@mui/icons-material/HomeRounded';
import QueueMusicRounded from '@mui/icons-material/QueueMusicRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { isRouteErrorResponse, useLocation, useNavigate, useRevalidator, useRouteError } from 'react-router';
import { useAuthStore } from '../accounts/auth-store';
import { MainCard } from '../kit/cards/main-card';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { Header } from './header/header';
import { MainContentArea } from './main-layout';

/** Takes the frame's place when a page cannot be shown. */
export function RouteErrorPage() {
  const text = useText();
  const error = useRouteError();
  const isSignedIn = useAuthStore((state) => state.isLoggedIn);

  const page = () => {
    // Takes in thrown errors as well as responses with another status, such as 500. Only these can
    // be retried.
    if (!isRouteErrorResponse(error) || error.status !== 404) {
      // A route response is not an Error, so a 500 makes this false and the message falls back to
      // 'error.unknown'. The same happens if explainFailure returns something empty.
      const reason = error instanceof Error && explainFailure(error, text);
      return <FailedPage message={reason || text('error.unknown')} canRetry />;
    }
    // Compared letter by letter: the 404 must be thrown with exactly this status text, or the user
    // gets the general message instead.
    const isLostPlaylist = error.statusText === 'Universal Playlist Not Found';
    return isLostPlaylist ? <LostPlaylistPage /> : <FailedPage message={text('error.no-such-page')} />;
  };
  return (
    <>
      {isSignedIn && <Header hasSidebar={false} />}
      <MainContentArea>
        <Stack spacing={2} sx={{ flexGrow: 1, minHeight: '60vh', alignItems: 'center', justifyContent: 'center' }}>
          {page()}
        </Stack>
      </MainContentArea>
    </>
  );
}

/**
 * canRetry also sets the weight of the buttons. With a retry button, that one is filled and the
 * way home outlined; without it, the way home is filled.
 */
function FailedPage({ message, canRetry = false }: { message: string; canRetry?: boolean }) {
  const text = useText();
  // The cloud can be away for a moment.
  const { revalidate, state } = useRevalidator();
  return (
    <>
      <Typography component="h1" variant="h3">
        {text('error.something-went-wrong')}
      </Typography>
      <Typography>{message}</Typography>
      <Stack direction="row" spacing={1}>
        {canRetry && (
          <Button
            variant="contained"
            startIcon={<RefreshRounded />}
            loading={state === 'loading'}
            loadingPosition="start"
            onClick={() => void revalidate()}
          >
            {text('try-again')}
          </Button>
        )}
        <HomeButton variant={canRetry ? 'outlined' : 'contained'} icon={<HomeRounded />} />
      </Stack>
    </>
  );
}

/**
 * Offers to import the playlist again. The import page is found by cutting the last segment off
 * the address: '/playlists/import-apple/xyz' gives '/playlists/import-apple'.
 */
function LostPlaylistPage() {
  const text = useText();
  const navigate = useNavigate();
  // Its address stands below that of the page where it was imported.
  const importPage = useLocation().pathname.replace(/\/[^/]*$/, '');
  return (
    <MainCard sx={{ maxWidth: 500 }}>
      <Stack spacing={2} sx={{ alignItems: 'center', textAlign: 'center', textWrap: 'balance' }}>
        <QueueMusicRounded color="primary" sx={{ fontSize: 64 }} />
        <Typography component="h1" variant="h4">
          {text('lost-playlist.title')}
        </Typography>
        <Typography>{text('lost-playlist.reason')}</Typography>
        <Typography variant="body2" sx={{ color: 'text.secondary' }}>
          {text('lost-playlist.hint')}
        </Typography>
        <Stack direction="row" spacing={1}>
          <Button variant="contained" onClick={() => void navigate(importPage)}>
            {text('lost-playlist.import')}
          </Button>
          <HomeButton variant="outlined" />
        </Stack>
      </Stack>
    </MainCard>
  );
}

function HomeButton({ variant, icon }: { variant: 'contained' | 'outlined'; icon?: ReactNode }) {
  const text = useText();
  const navigate = useNavigate();
  return (
    <Button variant={variant} startIcon={icon} onClick={() => void navigate('/home')}>
      {text('go-home')}
    </Button>
  );
}
