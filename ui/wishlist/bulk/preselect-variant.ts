import type { RoutingRule } from '../../../common/dj-pools';
import { simplifyTitle } from '../../../common/pool-match';
import type { WishlistItem } from '../../../common/wishlist';
import type { VariantPick } from '../../dj-pools/store/bulk-job-slice';
import type { PoolSearchResult } from '../../dj-pools/track-downloads';

/**
 * The version that is proposed: from the pool that the user's rules name for its genre, else from the first that has one.
 * What may be another song is for the user to choose.
 */
export function preselectBulkVariant(
  { title, genre: genres }: Pick<WishlistItem, 'title' | 'genre'>,
  results: readonly PoolSearchResult[],
  rules: readonly RoutingRule[],
): VariantPick | undefined {
  const usable = results.filter(
    ({ matchConfidence, variants: [best] }) =>
      matchConfidence === 'high' && best && nameOfSong(best.title) === nameOfSong(title),
  );
  const deciding = rules.find(({ isEnabled, condition }) => {
    const part = condition.genre?.trim().toLowerCase();
    return isEnabled && part && genres?.some((genre) => genre.toLowerCase().includes(part));
  });
  const result = usable.find(({ poolSlug }) => poolSlug === deciding?.condition.sourcePoolSlug) ?? usable[0];
  const [variant] = result?.variants ?? [];
  return result && variant && { poolSlug: result.poolSlug, variant };
}

/** "Girl" is not "Girls", however alike they are. Guests, versions and spaces are no part of a name. */
const nameOfSong = (title: string) =>
  simplifyTitle(title.replace(/\s[-–—]\s.*$/, ''), true)
    .replace(/ featuring .*/, '')
    .replaceAll(' ', '');
