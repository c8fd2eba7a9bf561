import { create } from 'zustand';
import { poolNameOf } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';

export interface AuthoredPool {
  slug: string;
  displayName: string;
  homepageUrl: string;
}

interface OpenWizard {
  /** "recorder": the user shows how it is done. "builder": the cloud finds out from pictures. */
  kind: 'recorder' | 'builder';
  pool: AuthoredPool;
}

interface WizardStore {
  wizard: OpenWizard | undefined;
  /** Shows the pool's site first, and the wizard beside it. */
  openWizard(kind: OpenWizard['kind'], slug: string): Promise<void>;
  closeWizard(): Promise<void>;
}

export const useWizardStore = create<WizardStore>()((set, get) => ({
  wizard: undefined,

  openWizard: async (kind, slug) => {
    const store = useDjPoolStore.getState();
    const summary = store.supportedPools.find((pool) => pool.slug === slug);
    const pool = { slug, displayName: poolNameOf(store, slug), homepageUrl: summary?.recipe.homepageUrl ?? '' };
    set({ wizard: { kind, pool } });
    if (store.poolView.panelSlug === slug) return;
    try {
      await store.showPoolWindow(slug);
    } catch (error) {
      set({ wizard: undefined });
      throw error;
    }
  },

  closeWizard: async () => {
    const { wizard } = get();
    set({ wizard: undefined });
    // The site goes when it can.
    if (wizard)
      await useDjPoolStore
        .getState()
        .hidePoolWindow(wizard.pool.slug)
        .catch((error) => console.warn('[dj-pools] The site could not be closed:', error));
  },
}));

/** The user has closed the site's window themselves. */
useDjPoolStore.subscribe(({ poolView }, { poolView: before }) => {
  const { wizard } = useWizardStore.getState();
  if (!poolView.panelSlug && before.panelSlug && before.panelSlug === wizard?.pool.slug)
    useWizardStore.setState({ wizard: undefined });
});
