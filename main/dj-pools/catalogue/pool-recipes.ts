/*
 * Builds recipes for pools from little more than a home page, and checks address templates that
 * were worked out for a pool. A recipe is put together in layers: the home page and its hosts,
 * then the default selectors, then what the caller passes, so that a later layer wins. Nothing
 * here asks the network or keeps state.
 */
import type { PoolRecipe, PoolSummary } from '../../../common/dj-pool-recipes';
import { registrableDomain } from './host-names';

/** What a pool's recipe holds besides the usual. */
export interface PoolRecipeExtras extends Partial<PoolRecipe> {
  extraNavigationHosts?: string[];
}

/** Good guesses, until the cloud sends the recipe of the pool. */
const DEFAULT_RECIPE_SELECTORS = {
  searchInputSelector: 'input[type="search"], input[name="q"]',
  searchSubmitButtonSelector: 'button[type="submit"]',
  searchFormSelector: 'form[role="search"]',
  searchSubmitStrategy: 'enter-key',
  resultRowSelector: '[data-track-id], .track-row, li.track',
  variantLabelSelector: '.variant-label, .version-name',
  artistSelector: '.artist, .track-artist',
  titleSelector: '.title, .track-title',
  downloadTriggerSelector: 'a.download, button.download, [data-action="download"]',
} satisfies Partial<PoolRecipe>;

export function buildPlaceholderRecipe(
  homepageUrl: string,
  { extraNavigationHosts = [], ...extras }: PoolRecipeExtras = {},
): PoolRecipe {
  const host = new URL(homepageUrl).hostname;
  const bare = host.replace(/^www\./, '');
  const allowedNavigationHosts = [...new Set([bare, `www.${bare}`, host, ...extraNavigationHosts])];
  // The extras come last, so an allowedNavigationHosts among them replaces the whole list worked
  // out above, while extraNavigationHosts only adds to it.
  return { homepageUrl, allowedNavigationHosts, ...DEFAULT_RECIPE_SELECTORS, ...extras };
}

/** A pool that the user has added. */
export function buildCustomPoolSummary(pool: { slug: string; displayName: string; homepageUrl: string }): PoolSummary {
  const { slug, displayName, homepageUrl } = pool;
  return { slug, displayName, folderName: displayName, recipe: buildPlaceholderRecipe(homepageUrl) };
}

type HostControlVerdict = { ok: true } | { ok: false; reason: string };

/** Whether an address that was worked out for a pool, with one place for a text, leads nowhere but to that pool. */
export function validateHostControlField(template: string, homepageUrl: string): HostControlVerdict {
  const refuse = (reason: string): HostControlVerdict => ({ ok: false, reason });
  if (template.includes('*')) return refuse('wildcard not allowed');
  const places = template.match(/\{(?:query|value)\}/g) ?? [];
  if (places.length !== 1) return refuse(`expected exactly one {query}/{value} placeholder, got ${places.length}`);
  const address = template.replace(places[0] ?? '', 'PROBE');
  if (!URL.canParse(address)) return refuse('malformed URL');
  const { protocol, hostname } = new URL(address);
  if (protocol !== 'https:') return refuse('scheme must be https:');
  if (!URL.canParse(homepageUrl)) return refuse('malformed homepage URL');
  if (registrableDomain(hostname) !== registrableDomain(new URL(homepageUrl).hostname))
    return refuse('host is not the pool registrable domain');
  return { ok: true };
}
