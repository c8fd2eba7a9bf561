/** A short name for a pool, made of its host: "www.my.pool.com" gives "my-pool-com". */
export function slugFromUrl(url: string): string {
  const address = url.trim();
  if (!address) throw new Error('URL is required');
  const slug = new URL(address).hostname
    .toLowerCase()
    .replace(/^www\./, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
  if (!slug) throw new Error('Could not derive a slug from this URL');
  return slug;
}

/** The home page of the site that an address belongs to. */
export function normalizePoolUrl(url: string): string {
  const { protocol, origin } = new URL(url.trim());
  if (protocol !== 'http:' && protocol !== 'https:') throw new Error('Pool URL must start with http:// or https://');
  return `${origin}/`;
}
