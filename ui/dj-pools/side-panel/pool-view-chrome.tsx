import CloseRounded from '@mui/icons-material/CloseRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Modal from '@mui/material/Modal';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { onMainEvent } from '../../kit/main-events';
import { showAnswer, showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { authoring } from '../authoring-slot';
import { usePoolName, usePoolState } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';

/**
 * Stands beside the site of a record pool for as long as that is shown: it tells the user what to do there, and puts the
 * site away. Meanwhile nothing else of this window can be reached.
 */
export function PoolViewChrome() {
  useSiteEvents();
  const slug = useDjPoolStore(({ poolView }) => poolView.panelSlug);
  return slug && <SidePanel key={slug} slug={slug} />;
}

function useSiteEvents(): void {
  useEffect(() => {
    const { onPoolViewBoundsChanged, onCaptchaDetected, loadSubscriptions } = useDjPoolStore.getState();
    const subscriptions = [
      onMainEvent('dj:pools:pool-view-bounds-changed', (event) => {
        onPoolViewBoundsChanged(event);
        // The user may have signed in or out there. It comes once more when the main process has looked.
        if (!event.panelBounds) void loadSubscriptions();
      }),
      onMainEvent('dj:pools:captcha-detected', onCaptchaDetected),
    ];
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, []);
}

function SidePanel({ slug }: { slug: string }) {
  const text = useText();
  const pool = usePoolName(slug);
  const bounds = useDjPoolStore(({ poolView }) => poolView.panelBounds);
  const isSignedIn = useDjPoolStore(({ subscriptions }) =>
    subscriptions.some((account) => account.slug === slug && account.lastLoginAt),
  );
  const isPersonWanted = usePoolState(slug) === 'asks-for-person';
  const { hidePoolWindow, signInConfirmed } = useDjPoolStore.getState();

  // The site goes when it can; there is nothing else that the user could do.
  const close = () => void hidePoolWindow(slug).catch(() => {});
  const [isConfirming, setIsConfirming] = useState(false);
  const confirm = async () => {
    setIsConfirming(true);
    try {
      await signInConfirmed(slug);
      showAnswer(text('pools.signed-in', { pool }));
    } catch (error) {
      const message = explainFailure(error as Error, text) || text('pools.sign-in-unconfirmed');
      showNotice(text('pools.confirmation-failed', { message }), 'error');
    } finally {
      setIsConfirming(false);
    }
  };

  const title = isSignedIn ? pool : text('pools.sign-in-to', { name: pool });
  return (
    <Modal open hideBackdrop onClose={close}>
      <Box
        role="region"
        aria-label={text('pools.panel', { pool })}
        data-testid="pool-view-chrome"
        sx={{
          position: 'fixed',
          display: 'flex',
          flexDirection: 'column',
          backgroundColor: 'background.paper',
          outline: 'none',
        }}
        style={{ left: bounds?.x, top: bounds?.y, width: bounds?.width, height: bounds?.height }}
      >
        <Stack
          direction="row"
          sx={{ alignItems: 'center', padding: 1, paddingInlineStart: 2.5, borderBottom: 1, borderColor: 'divider' }}
        >
          <Typography variant="overline" sx={{ flexGrow: 1, fontWeight: 700, letterSpacing: '0.12em' }}>
            Harbenlow
          </Typography>
          <IconButton
            size="small"
            aria-label={text('pools.close-site')}
            data-testid="pool-view-chrome-close"
            onClick={close}
          >
            <CloseRounded fontSize="small" />
          </IconButton>
        </Stack>
        <Stack spacing={2} sx={{ flexGrow: 1, overflowY: 'auto', padding: 2.5 }}>
          <Typography variant="h3" component="h1" data-testid="pool-view-chrome-title">
            {title}
          </Typography>
          {isPersonWanted && <Typography>{text('pools.wants-person', { pool })}</Typography>}
          {isSignedIn ? (
            <Typography>{text('pools.panel.is-signed-in', { pool })}</Typography>
          ) : (
            <>
              <Typography>{text('pools.panel.first', { pool })}</Typography>
              <Typography>{text('pools.panel.second')}</Typography>
            </>
          )}
          <Typography variant="body2" sx={{ fontStyle: 'italic', color: 'text.secondary' }}>
            {text(isSignedIn ? 'pools.panel.close-when-done' : 'pools.panel.remembered')}
          </Typography>
          {authoring.PanelSection && <authoring.PanelSection slug={slug} />}
        </Stack>
        <Box sx={{ padding: 2.5, borderTop: 1, borderColor: 'divider' }}>
          {isSignedIn ? (
            <Button
              fullWidth
              autoFocus
              size="large"
              variant="contained"
              data-testid="pool-view-chrome-done"
              onClick={close}
            >
              {text('pools.panel.done')}
            </Button>
          ) : (
            <Button
              fullWidth
              autoFocus
              size="large"
              variant="contained"
              color="success"
              loading={isConfirming}
              data-testid="pool-view-chrome-signin"
              onClick={() => void confirm()}
            >
              {text('pools.panel.signed-in')}
            </Button>
          )}
        </Box>
      </Box>
    </Modal>
  );
}
