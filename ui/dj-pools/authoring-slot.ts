import type { ComponentType, ReactNode } from 'react';
import type { PoolSummary } from '../../common/dj-pool-recipes';

interface Authoring {
  /** Further buttons on the card of a pool. */
  PoolActions?: ComponentType<{ pool: PoolSummary }>;
  /** Below the words of the side panel. */
  PanelSection?: ComponentType<{ slug: string }>;
  /** Takes the place of the side panel, its children, while a recipe is made for the site beside it. */
  Wizard?: ComponentType<{ slug: string; children: ReactNode }>;
  /** The pool whose site is being recorded: no search may drive it meanwhile. */
  busySlug?: () => string | undefined;
  /** Whether the cloud knows how the pool is searched. */
  hasRecipe?: (slug: string) => Promise<boolean>;
  /** Works on the site that is shown. */
  startRecipeBuilder?: (slug: string) => Promise<void>;
}

/** What development builds add to the pools, to teach the application how their sites are searched. Else it is empty. */
export const authoring: Authoring = {};
