import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { isPreviewOf } from '../pool-previews';
import type { ExtractedRow } from './page-scripts';

/** One version for each download that the rows offer. */
export function toVariants(slug: string, recipe: PoolRecipe, rows: ExtractedRow[]): PoolSearchVariant[] {
  const { resultRowSelector, downloadTriggerSelector } = recipe;
  return rows.flatMap(({ rowIndex, artist, title, cells, previewRaw }) => {
    const preview = resolveRowPreview(recipe, previewRaw);
    return cells
      .filter(({ downloadable, label }) => downloadable && (artist || title || label))
      .map(({ cellIndex, label }) => ({
        id: `${slug}:${rowIndex}:${cellIndex}`,
        rowIndex,
        cellIndex,
        artist,
        title,
        variantLabel: label,
        downloadTriggerSelector: `${resultRowSelector}:nth-of-type(${rowIndex + 1}) ${downloadTriggerSelector}`,
        ...preview,
      }));
  });
}

/** What the page says of a preview is only ever a part of its address, or a token that the site exchanges for one. */
export function resolveRowPreview(
  recipe: PoolRecipe,
  raw: string | null,
): Pick<PoolSearchVariant, 'previewUrl' | 'previewToken'> {
  const { previewSelector, previewUrlAttribute, previewUrlTemplate, previewResolve } = recipe;
  if (!raw || !previewSelector || !previewUrlAttribute) return {};
  if (previewResolve) return { previewToken: raw };
  const address = previewUrlTemplate?.replace('{value}', () => encodeURIComponent(raw)) ?? raw;
  return playablePreview(address, recipe);
}

/** Nothing for a preview that the window would not be allowed to play. */
export function playablePreview(
  address: string,
  { allowedNavigationHosts: hosts, previewHosts = [] }: PoolRecipe,
): Pick<PoolSearchVariant, 'previewUrl'> {
  const target = URL.canParse(address) ? new URL(address) : undefined;
  return target && isPreviewOf({ hosts, previewHosts }, target) ? { previewUrl: target.href } : {};
}
