/*
 * Shows the panel for the pool named by `panelSlug` in the store, and listens to the main process
 * for as long as the component is mounted. Events about bounds and captchas go into the store,
 * from where they come back to the panel as new state. The panel's one main button either confirms
 * a sign-in or puts the site away, depending on whether the account counts as signed in.
 */
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { onMainEvent } from '../../kit/main-events';
import { showAnswer, showNotice } from '../../kit/notice';
import { joinSubscriptions } from '../../kit/subscriptions';
import { useText } from '../../locales/use-text';
import { authoring } from '../authoring-slot';
import { explainPoolFailure } from '../explain-pool-failure';
import { useIsSignedIn, usePoolName, usePoolState } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';
import { PanelFrame } from './panel-frame';

/**
 * Stands beside the site of a record pool for as long as that is shown: it tells the user what to do there, and puts the
 * site away. Meanwhile nothing else of this window can be reached.
 */
export function PoolViewChrome() {
  // Stands before the early return: hooks must run on every render, and events have to be heard
  // while no panel is shown.
  useSiteEvents();
  const slug = useDjPoolStore(({ poolView }) => poolView.panelSlug);
  if (!slug) return null;
  // The key gives each pool a panel of its own. Without it a change of pool would keep the state
  // of the last one, such as a confirmation still under way.
  const panel = <SidePanel key={slug} slug={slug} />;
  return authoring.Wizard ? <authoring.Wizard slug={slug}>{panel}</authoring.Wizard> : panel;
}

function useSiteEvents(): void {
  const text = useText();
  useEffect(() => {
    const { onPoolViewBoundsChanged, onCaptchaDetected } = useDjPoolStore.getState();
    // The joined subscriptions are returned as the cleanup of the effect, so the old listeners go
    // when `text` changes or the component is unmounted.
    return joinSubscriptions([
      onMainEvent('dj:pools:pool-view-bounds-changed', onPoolViewBoundsChanged),
      onMainEvent('dj:pools:captcha-detected', onCaptchaDetected),
      onMainEvent('dj:pools:folder-refused', ({ folder, instead, ...failure }) => {
        // What remains of the event without the two folders is the failure itself.
        const reason = explainPoolFailure(failure, text);
        showNotice(text('pools.folder-refused', { folder, instead, reason }), 'warning', { autoHideDuration: 15_000 });
      }),
    ]);
  }, [text]);
}

/**
 * Sign-in and the wish for a person are independent. Someone signed in sees either the request to
 * answer the site or the word that all is well, not both; someone not signed in sees the steps for
 * signing in, with that request above them if there is one.
 */
function SidePanel({ slug }: { slug: string }) {
  const text = useText();
  const pool = usePoolName(slug);
  const isSignedIn = useIsSignedIn(slug);
  const isPersonWanted = usePoolState(slug) === 'asks-for-person';
  const { hidePoolWindow, signInConfirmed } = useDjPoolStore.getState();

  // The site goes when it can; there is nothing else that the user could do.
  const close = () => void hidePoolWindow(slug).catch(() => {});
  const [isConfirming, setIsConfirming] = useState(false);
  const confirm = async () => {
    // Puts the button into its loading state, in which it cannot be pressed, so a second
    // confirmation cannot start meanwhile.
    setIsConfirming(true);
    try {
      const { launchWizard } = await signInConfirmed(slug);
      // With `launchWizard` the store has already started the recipe builder, and no message is
      // shown.
      if (!launchWizard) showAnswer(text('pools.signed-in', { pool }));
    } catch (error) {
      // A failure without an explanation gives an empty text, hence `||`; `??` would let that
      // through.
      const message = explainPoolFailure(error as Error, text) || text('pools.sign-in-unconfirmed');
      showNotice(text('pools.confirmation-failed', { message }), 'error');
    } finally {
      // Also after a failure, or the user could not try again.
      setIsConfirming(false);
    }
  };

  const title = isSignedIn ? pool : text('pools.sign-in-to', { name: pool });
  return (
    <PanelFrame
      label={text('pools.panel', { pool })}
      testId="pool-view-chrome"
      onClose={close}
      footer={
        isSignedIn ? (
          <Button
            fullWidth
            autoFocus
            size="large"
            variant="contained"
            data-testid="pool-view-chrome-done"
            onClick={close}
          >
            {text('done')}
          </Button>
        ) : (
          <Button
            fullWidth
            autoFocus
            size="large"
            variant="contained"
            color="success"
            loading={isConfirming}
            loadingPosition="start"
            data-testid="pool-view-chrome-signin"
            onClick={() => void confirm()}
          >
            {text('pools.panel.signed-in')}
          </Button>
        )
      }
    >
      <Typography variant="h3" component="h1" data-testid="pool-view-chrome-title">
        {title}
      </Typography>
      {isPersonWanted && (
        <Typography>
          {text('pools.wants-person', { pool })} {text('pools.panel.answer')}
        </Typography>
      )}
      {isSignedIn ? (
        !isPersonWanted && <Typography>{text('pools.panel.is-signed-in', { pool })}</Typography>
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
    </PanelFrame>
  );
}
