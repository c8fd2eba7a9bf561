import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';

/** The versions that a pool has of one song. */
interface VariantGroup {
  key: string;
  artist: string;
  title: string;
  variants: PoolSearchVariant[];
}

const bare = (text: string) => text.trim().toLowerCase();

/** Songs and versions stay in their order. A version that is listed twice is shown once. */
export function groupVariantsByTrack(variants: readonly PoolSearchVariant[]): VariantGroup[] {
  const groups = new Map<string, VariantGroup>();
  for (const variant of variants) {
    const { artist, title, variantLabel } = variant;
    const key = `${bare(artist)}|${bare(title)}`;
    const group = groups.get(key) ?? { key, artist, title, variants: [] };
    groups.set(key, group);
    const label = bare(variantLabel);
    if (!label || group.variants.every((other) => bare(other.variantLabel) !== label)) group.variants.push(variant);
  }
  return [...groups.values()];
}

/** Whether the songs must be named, because not all of them are the wanted one. */
export function isAnotherTrack(groups: readonly VariantGroup[], wanted: { artist: string; title: string }): boolean {
  const [first] = groups;
  if (!first) return false;
  return groups.length > 1 || bare(first.title) !== bare(wanted.title) || bare(first.artist) !== bare(wanted.artist);
}

export const previewKey = ({ previewUrl, previewToken }: PoolSearchVariant) => previewUrl || previewToken;

/** The one that speaks for all of them, where the versions share a preview. */
export function sharedPreview({ variants }: VariantGroup): PoolSearchVariant | undefined {
  const withPreview = variants.filter(previewKey);
  return new Set(withPreview.map(previewKey)).size === 1 ? withPreview[0] : undefined;
}
