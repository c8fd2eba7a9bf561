/*
 * Sorts a song's links into four categories for the tabs, each by name and without links to
 * Beatsource. Every category is present in the result, empty if it was null or absent.
 */
import type { MessageKey } from '../../locales/locale';
import type { TrackLinks } from '../cloud-records';

export type LinkCategory = 'recordPools' | 'streaming' | 'stores' | 'resources';

/** In the order of the tabs. */
export const LINK_CATEGORY_LABELS: [LinkCategory, MessageKey][] = [
  ['recordPools', 'links.record-pools'],
  ['streaming', 'links.streaming'],
  ['stores', 'links.stores'],
  ['resources', 'links.resources'],
];

interface NamedLink {
  id?: string | null;
  name?: string | null;
  url?: string | null;
}

/** The links of each category by name. That one shop has closed. */
export function groupTrackLinks(categories: Partial<TrackLinks['categories']> = {}): Record<LinkCategory, NamedLink[]> {
  // The filter makes a new array, so the sort leaves the caller's list in its order. A link
  // without a name sorts as empty text, ahead of the named ones.
  const group = (links: NamedLink[] | null | undefined) =>
    (links ?? [])
      .filter((link) => !isBeatsource(link))
      .sort((one, other) => (one.name ?? '').localeCompare(other.name ?? ''));
  const { recordPools, streaming, stores, resources } = categories;
  return {
    recordPools: group(recordPools),
    streaming: group(streaming),
    stores: group(stores),
    resources: group(resources),
  };
}

function isBeatsource({ id, name, url }: NamedLink): boolean {
  if ([id, name].some((word) => word?.toLowerCase() === 'beatsource')) return true;
  if (!url?.toLowerCase().includes('beatsource')) return false;
  return !URL.canParse(url) || /(^|\.)beatsource\.com$/.test(new URL(url).hostname);
}
