/*
 * Mirrors the main process's lists of record pools into the window's store. Adding or removing a
 * pool is sent to the main process first, and then both lists are read again, so nothing is
 * patched locally. The two loads fail differently: a failed read of the usable pools empties that
 * list and sets `loadError`, while a failed read of the custom pools is only logged and leaves the
 * old list standing.
 */
import type { PoolSummary } from '../../../common/dj-pool-recipes';
import type { CustomPool } from '../../../common/dj-pools';
import { type Failure, failureOf } from '../../../common/failures';
import { askMain } from '../../kit/ask-main';
import { latestLoad } from '../latest-load';
import { normalizePoolUrl, slugFromUrl } from '../pool-address';
import type { Slice } from './dj-pool-store';

export interface CatalogueSlice {
  /** Every pool that can be used, those that the user added among them. */
  supportedPools: PoolSummary[];
  isLoadingSupported: boolean;
  loadError: Failure | null;
  customPools: CustomPool[];

  /** Never rejects: `loadError` tells. */
  loadSupportedPools(): Promise<void>;
  loadCustomPools(): Promise<void>;
  addCustomPool(request: { url: string; displayName: string; slug?: string }): Promise<CustomPool>;
  removeCustomPool(slug: string): Promise<void>;
}

export const createCatalogueSlice: Slice<CatalogueSlice> = (set, get) => {
  // Goes through `get()` so that it runs the store's own loads. Neither load rejects, so a failed
  // reload does not by itself fail the add or remove before it.
  const reloadBoth = () => Promise.all([get().loadCustomPools(), get().loadSupportedPools()]);

  return {
    supportedPools: [],
    isLoadingSupported: false,
    loadError: null,
    customPools: [],

    loadSupportedPools: latestLoad(async () => {
      set({ isLoadingSupported: true, loadError: null });
      try {
        set({ supportedPools: await askMain('dj:pools:list-supported') });
      } catch (error) {
        set({ supportedPools: [], loadError: failureOf(error) });
      } finally {
        set({ isLoadingSupported: false });
      }
    }),

    loadCustomPools: async () => {
      if (!globalThis.RendererBridge) return;
      try {
        set({ customPools: await askMain('dj:pools:list-custom') });
      } catch (error) {
        console.error('[useDjPoolStore] loadCustomPools failed', error);
      }
    },

    addCustomPool: async ({ url, displayName: typedName, slug: typedSlug }) => {
      // `||` rather than `??`: a slug typed as blanks trims to an empty text and falls back to the
      // one from the address. " MyPool " becomes "mypool".
      const slug = typedSlug?.trim().toLowerCase() || slugFromUrl(url);
      const homepageUrl = normalizePoolUrl(url);
      const displayName = typedName.trim();
      if (!displayName) throw new Error('Display name is required');

      await askMain('dj:pools:add-custom', { slug, displayName, homepageUrl });
      await reloadBoth();
      // Looked up by the exact slug that was sent. If the reload failed, the old list lacks it and
      // this throws, although the main process has accepted the pool.
      const added = get().customPools.find((pool) => pool.slug === slug);
      if (!added) throw new Error('Custom pool was added but could not be re-fetched');
      return added;
    },

    removeCustomPool: async (slug) => {
      await askMain('dj:pools:remove-custom', { slug });
      await reloadBoth();
    },
  };
};
