import type { PoolSearchVariant } from '../../common/dj-pool-recipes';
import type { VariantDownload, WantedTrack } from '../../common/dj-pools';
import { failureOf } from '../../common/failures';
import { askMain } from '../kit/ask-main';
import { type ConnectedPool, isSignInFailure } from './pool-state';
import { findActiveRecipe } from './search/active-recipe';
import { useDjPoolStore } from './store/dj-pool-store';

/** Downloads one version of a song into the library. */
export async function downloadVariant(
  pool: ConnectedPool,
  wanted: WantedTrack,
  { id: variantId, artist, title, variantLabel, apiDownload }: PoolSearchVariant,
): Promise<VariantDownload> {
  const { recipe } = await findActiveRecipe(pool);
  const isFitting = (recipe?.mode === 'api') === (apiDownload !== undefined);
  const answer = askMain('dj:pools:download-variant', {
    slug: pool.slug,
    variantId,
    // The site is searched again for these words when its list has changed.
    artist: apiDownload ? artist : wanted.artist,
    title: apiDownload ? title : wanted.title,
    variant: { artist, title, variantLabel },
    apiDownload,
    recipe: isFitting ? recipe : undefined,
  });
  return answer.catch((error) => {
    // The account may not know of it yet.
    if (isSignInFailure(failureOf(error))) useDjPoolStore.getState().requestSessionVerify(pool.slug);
    throw error;
  });
}
