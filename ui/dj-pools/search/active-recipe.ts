import type { PoolRecipe } from '../../../common/dj-pool-recipes';
import { normalizeServerRecipe } from '../normalize-server-recipe';
import { fetchActiveRecipe, type RecipeVersion } from '../pool-cloud';
import type { ConnectedPool } from '../pool-state';

/** For what the cloud has to say to a search. Without it the pool is searched all the same. */
export const CLOUD_TIMEOUT_MS = 55_000;

export interface ActiveRecipe {
  /** Undefined when the cloud has no recipe. */
  version?: RecipeVersion;
  /** Without it the main process uses the recipe that came with the application. */
  recipe?: PoolRecipe;
  /** The cloud has none that can be used. */
  noRecipe?: boolean;
}

/** Asks the cloud how a pool is searched today. That is never worth a failure: a cloud that does not answer knows nothing. */
export async function findActiveRecipe(
  pool: ConnectedPool,
  signal = AbortSignal.timeout(CLOUD_TIMEOUT_MS),
): Promise<ActiveRecipe> {
  try {
    const found = await fetchActiveRecipe(pool.slug, signal);
    if (!found) return { noRecipe: true };
    const { version, selectors, extractionSchema } = found;
    if (!pool.summary) return { version };
    const recipe = normalizeServerRecipe(selectors, extractionSchema, pool.summary);
    return { version, recipe, noRecipe: !recipe };
  } catch {
    return {};
  }
}
