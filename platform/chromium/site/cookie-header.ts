/*
 * Filters a list of cookies by host, path and scheme, and joins the rest into name=value pairs.
 */
import type { Protocol } from 'puppeteer-core';

/** The cookies that a browser would send to this address. */
export function cookieHeader(cookies: Protocol.Network.Cookie[], { hostname, pathname, protocol }: URL): string {
  return cookies
    .filter(({ domain, path, secure }) => {
      const isOfHost = domain.startsWith('.') ? `.${hostname}`.endsWith(domain) : domain === hostname;
      const isBelowPath = pathname === path || pathname.startsWith(path.endsWith('/') ? path : `${path}/`);
      return isOfHost && isBelowPath && (!secure || protocol === 'https:');
    })
    .map(({ name, value }) => `${name}=${value}`)
    .join('; ');
}
