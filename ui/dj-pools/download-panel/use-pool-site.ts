/*
 * Gives a pool's section its actions on the pool's own site: opening the search there, showing the
 * pool's window, and reporting a search without rows. Each runs through one wrapper that turns an
 * error into a notice and clears the busy mark, so callers can discard the promise. The opening
 * and the report set that mark before their work starts.
 */
import { useState } from 'react';
import type { WantedTrack } from '../../../common/dj-pools';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { explainPoolFailure } from '../explain-pool-failure';
import { fetchActiveRecipe, submitRecipeReport } from '../pool-cloud';
import { connectedPoolsOf } from '../pool-state';
import { findActiveRecipe } from '../search/active-recipe';
import { useDjPoolStore } from '../store/dj-pool-store';

/** What the user does with the site of a pool itself when a search is not enough. */
export function usePoolSite(slug: string, pool: string, wanted: WantedTrack) {
  const text = useText();
  const [busyWith, setBusyWith] = useState<'opening' | 'reporting'>();

  const attempt = async (failure: MessageKey, work: () => Promise<void>) => {
    try {
      await work();
    } catch (error) {
      showNotice(text(failure, { pool, message: explainPoolFailure(error as Error, text) }), 'error');
    } finally {
      setBusyWith(undefined);
    }
  };

  const openWebsite = () => {
    setBusyWith('opening');
    return attempt('pools.open-failed', async () => {
      const connected = connectedPoolsOf(useDjPoolStore.getState()).find((other) => other.slug === slug);
      // A pool that is no longer connected gets no recipe, but the request still goes out with
      // recipe undefined.
      const { recipe } = connected ? await findActiveRecipe(connected) : {};
      await askMain('dj:pools:open-search', { slug, ...wanted, recipe });
    });
  };
  const show = () => attempt('pools.open-failed', () => useDjPoolStore.getState().showPoolWindow(slug));
  const report = () => {
    setBusyWith('reporting');
    return attempt('pools.report-failed', async () => {
      const page = await askMain('dj:pools:report-recipe', { slug, ...wanted });
      // A recipe that cannot be fetched does not stop the report, which is then sent without one.
      const recipe = await fetchActiveRecipe(slug).catch(() => undefined);
      const failureMode = 'no-rows';
      // The order counts: fields of page override those before it, and recipe, set last, overrides
      // one from page.
      await submitRecipeReport({ slug, poolDisplayName: pool, failureMode, extractedCount: 0, ...page, recipe });
      showNotice(text('pools.reported', { pool }), 'success');
    });
  };
  return { busyWith, openWebsite, show, report };
}
