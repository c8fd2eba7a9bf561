/*
 * Offers two buttons for a pool: one shows its website, the other opens the wizard in which the
 * cloud builds a recipe. Both start an action of a store and hand its promise to one helper, which
 * turns a failure into a notice.
 */
import Button from '@mui/material/Button';
import Tooltip from '@mui/material/Tooltip';
import type { PoolSummary } from '../../../common/dj-pool-recipes';
import { hasHostedCloud } from '../../config/build-settings';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useIsSignedIn } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';
import { useWizardStore } from './open-wizard';
import { useAuthoringText } from './texts/use-authoring-text';

/** For a pool at which the user is signed in. */
export default function PoolActions({ pool: { slug, displayName: pool } }: { pool: PoolSummary }) {
  const text = useText();
  const words = useAuthoringText();
  const isSignedIn = useIsSignedIn(slug);
  // Stands after the hooks, which React needs to be called in the same order on each render,
  // whether signed in or not.
  if (!isSignedIn) return null;

  // Takes the promise of an action that has already begun. The wizard's store closes the wizard
  // and throws again when the site cannot be shown, so both buttons end up in this catch.
  const open = async (site: Promise<void>) => {
    try {
      await site;
    } catch (error) {
      showNotice(words('site-not-shown', { message: explainFailure(error as Error, text) }), 'error');
    }
  };
  // The second button is wrapped in a span because a disabled button fires no pointer events.
  // Without it the tooltip that says that the cloud is needed would not appear.
  return (
    <>
      <Tooltip title={words('show-website-hint')}>
        <Button
          size="small"
          aria-label={words('show-website-of', { pool })}
          onClick={() => void open(useDjPoolStore.getState().showPoolWindow(slug))}
        >
          {words('show-website')}
        </Button>
      </Tooltip>
      <Tooltip title={words(hasHostedCloud ? 'recipe-hint' : 'cloud-needed')}>
        <span>
          <Button
            size="small"
            disabled={!hasHostedCloud}
            aria-label={words('recipe-for', { pool })}
            onClick={() => void open(useWizardStore.getState().openWizard('builder', slug))}
          >
            {words('recipe')}
          </Button>
        </span>
      </Tooltip>
    </>
  );
}
