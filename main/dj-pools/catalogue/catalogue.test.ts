import { describe, expect, it } from 'vitest';
import { builtInPools, getPoolBySlug, getPoolSearchUrl } from './built-in-pools';
import { registrableDomain, safeSlug } from './host-names';
import { validateHostControlField } from './pool-recipes';

describe('the catalogue of record pools', () => {
  it('lists them by name, and only those whose site is known', () => {
    const names = builtInPools.map(({ displayName }) => displayName);
    // The table has 24 pools, and the one named below is left out of the list.
    expect(names).toHaveLength(23);
    expect(names).not.toContain('Caribbean Music Pool');
    expect(names).toEqual([...names].sort(new Intl.Collator('en').compare));
  });

  it('leads to the results for a text', () => {
    expect(getPoolSearchUrl('zipdj', 'Me & You $&')).toBe(
      'https://www.zipdj.com/app/all-tracks?q=Me%20%26%20You%20%24%26',
    );
    expect(getPoolSearchUrl('djcity', 'Song')).toBeUndefined();
    // Every plain object inherits a property of this name, and the lookup must not take it for a
    // pool.
    expect(getPoolSearchUrl('constructor', 'Song')).toBeUndefined();
  });

  it('gives no preview settings that point nowhere', () => {
    expect(getPoolBySlug('direct-music-service')?.recipe).toMatchObject({
      allowedNavigationHosts: ['directmusicservice.com', 'www.directmusicservice.com'],
      previewUrlTemplate: 'https://www.directmusicservice.com/stream/{value}.mp3',
    });
    // Its previews need a preview server, and without one the recipe gets no template.
    expect(getPoolBySlug('xtendamix')?.recipe).not.toHaveProperty('previewUrlTemplate');
  });

  it.each([
    ['www.pool.co.uk', 'pool.co.uk'],
    ['a.b.Pool.com:8080', 'pool.com'],
    ['localhost', 'localhost'],
    ['10.0.0.1:80', '10.0.0.1'],
    ['[::1]:80', '[::1]'],
  ])('the owner of %s registers %s', (host, domain) => expect(registrableDomain(host)).toBe(domain));

  it('names a folder after any slug', () => expect(safeSlug('My  Pool / 2 !')).toBe('my-pool-2'));

  // The second address breaks two rules, which shows that the wildcard is reported before the
  // number of placeholders.
  it.each([
    ['https://cdn.pool.com/{value}.mp3', undefined],
    ['https://pool.com/*/{query}{query}', 'wildcard not allowed'],
    ['https://pool.com/{query}/{value}', 'expected exactly one {query}/{value} placeholder, got 2'],
    ['pool.com/{query}', 'malformed URL'],
    ['http://pool.com/{query}', 'scheme must be https:'],
    ['https://pool.com.evil.net/{query}', 'host is not the pool registrable domain'],
    ['https://{query}.evil.net/', 'host is not the pool registrable domain'],
  ])('a worked-out address %s: %s', (template, reason) => {
    const expected = reason ? { ok: false, reason } : { ok: true };
    expect(validateHostControlField(template, 'https://www.pool.com/')).toEqual(expected);
  });
});
