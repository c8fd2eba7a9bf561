import type { ComponentType } from 'react';
import type { PoolSummary } from '../../common/dj-pool-recipes';

interface Authoring {
  /** Further buttons on the card of a pool. */
  PoolActions?: ComponentType<{ pool: PoolSummary }>;
  /** Below the words of the side panel. */
  PanelSection?: ComponentType<{ slug: string }>;
  /** The pool whose site is being recorded: no search may drive it meanwhile. */
  busySlug?: () => string | undefined;
}

/** What development builds add to the pools, to teach the application how their sites are searched. Else it is empty. */
export const authoring: Authoring = {};
