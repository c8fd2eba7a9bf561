import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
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
  return playableAddress(address, recipe) ?? {};
}

/** The window may play previews only from hosts that are known to be the pool's. */
function playableAddress(address: string, { allowedNavigationHosts, previewHosts = [] }: PoolRecipe) {
  if (!URL.canParse(address)) return undefined;
  const { protocol, hostname, href } = new URL(address);
  const isKnown = [...allowedNavigationHosts, ...previewHosts].includes(hostname);
  return protocol === 'https:' && isKnown ? { previewUrl: href } : undefined;
}
