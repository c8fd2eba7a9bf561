/*
 * Runs whole searches against a test pool with its own server, sessions and window. All tests
 * share that one pool, so what one leaves behind reaches the next: the server's trouble and the
 * captcha mark are reset before each test, but an open window or changed credentials must be put
 * right by the test itself. Results are checked through the versions found, the error texts and
 * the server's list of requests.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { openTestPool, type TestPool } from '../testing';
import { PoolSearches } from './pool-searches';

let pool: TestPool;
let searches: PoolSearches;

beforeAll(async () => {
  pool = await openTestPool();
  searches = new PoolSearches(pool.sessions);
});
afterAll(() => pool.close());
// A test that fails halfway would otherwise leave its trouble or captcha mark to the ones after
// it.
beforeEach(() => {
  pool.server.trouble = undefined;
  pool.sessions.captcha.clearDetection('spinvault');
});

/**
 * Boils each version down to "title: label", so that tests can compare plain texts.
 */
const find = async (artist: string, title: string) => {
  const variants = await searches.search('spinvault', { artist, title });
  return variants.map((variant) => `${variant.title}: ${variant.variantLabel}`);
};

describe('a search on the site of a record pool', () => {
  it('finds every version that can be had, one search after the other', async () => {
    // Both are asked for at once, though they share one site; neither may disturb the other's page
    // or results.
    const [lanterns, bridges] = await Promise.all([
      find('Nova Reyes', 'Paper Lanterns (Radio Edit)'),
      find('Kilo Marsh', 'Seven Bridges'),
    ]);
    expect(lanterns).toContain('Paper Lanterns: Intro - Clean');
    expect(lanterns).toHaveLength(10);
    // The order counts here as well, since toEqual compares the lists place by place.
    expect(bridges).toEqual(
      ['Clean', 'Dirty', 'Intro - Clean', 'Intro - Dirty', 'Instrumental'].map((label) => `Seven Bridges: ${label}`),
    );
  });

  // Covers an ampersand, accents, a curly apostrophe and Cyrillic letters, any of which could keep
  // a query or a comparison from matching.
  it.each([
    ['Sol & Tide', 'Café del Río (Extended)'],
    ['DJ Orrin', 'Don’t Wanna Land'],
    ['Мара Лис', 'Белая ночь'],
  ])('finds %s - %s as the site writes it', async (artist, title) => {
    expect(await find(artist, title)).toHaveLength(5);
  });

  it('tells what is not there from what could not be looked for', async () => {
    // A search the site has answered with nothing resolves to an empty list; one that got no
    // proper answer must reject, or the user would take the track for absent.
    expect(await find('Nobody', 'Nothing At All')).toEqual([]);
    pool.server.trouble = 'maintenance';
    await expect(find('Kilo Marsh', 'Seven Bridges')).rejects.toThrow('The search did not finish — try again.');
    // Maintenance is nothing the user can solve, so no window may be left attached.
    expect(pool.sessions.getCurrentlyAttachedSlug()).toBeUndefined();
    pool.server.trouble = 'stuck';
    await expect(find('Kilo Marsh', 'Seven Bridges')).rejects.toThrow('The search did not finish — try again.');
    pool.server.trouble = 'captcha';
    await expect(find('Kilo Marsh', 'Seven Bridges')).rejects.toThrow('The search did not finish — try again.');
    // Polled because the window may be attached only after the search has already rejected.
    await expect.poll(() => pool.sessions.getCurrentlyAttachedSlug()).toBe('spinvault');
    // The user is about to answer.
    const count = () => pool.server.requests.filter((request) => request.includes('/search')).length;
    // Counted anew, so that the comparison covers the next search alone: it must fail without
    // sending a single request to the search page.
    const before = count();
    await expect(find('Metro Echo', 'Night Line 3')).rejects.toThrow('The search did not finish — try again.');
    expect(count()).toBe(before);
    pool.server.trouble = undefined;
    // The reset before each test does not close windows, so this one has to be hidden here.
    await pool.hideWindow();
  });

  it('waits for a slow site', async () => {
    pool.server.trouble = 'slow';
    expect(await find('Metro Echo', 'Night Line 13')).toHaveLength(5);
  });

  it('signs in again when the site has signed the user out, and else says so', async () => {
    pool.server.signEverybodyOut();
    expect(await find('Kilo Marsh', 'Seven Bridges')).toHaveLength(5);
    // Kept so that they can be restored at the end, as later tests use the same pool.
    const { username, password } = (await pool.sessions.credentials.getCredentials('spinvault')) ?? {};
    await pool.sessions.credentials.deleteCredentials('spinvault');
    // Needed a second time, because the search above has just signed in again.
    pool.server.signEverybodyOut();
    await expect(find('Kilo Marsh', 'Seven Bridges')).rejects.toThrow('Not signed in');
    // The server still has everybody signed out, so the next test's search needs these to sign in.
    await pool.sessions.credentials.saveCredentials('spinvault', username ?? '', password ?? '');
  });

  it('runs in the background once for all who ask, and stops when the site is shown', async () => {
    const ask = (title: string) =>
      searches.searchInBackground({ slug: 'spinvault', track: { artist: 'Metro Echo', title } });
    const count = () => pool.server.requests.filter((request) => request.includes('/search')).length;
    const before = count();
    // The titles differ only in case and spaces, so they count as one search. Comparing with toBe
    // shows that both callers get the very same result object, not two equal ones.
    const [one, other] = await Promise.all([ask('Night Line 7'), ask('  night line  7 ')]);
    expect(one).toBe(other);
    expect(count() - before).toBe(1);

    const running = ask('Night Line 8');
    // Set up before the window is shown, so that the rejection already has a handler when it
    // comes.
    const isStopped = expect(running).rejects.toThrow('Spin Vault is open in its own window.');
    await pool.sessions.showWindow('spinvault');
    await isStopped;
    await pool.hideWindow();
  });

  it('waits for the window that opens for the user, and goes on in it', async () => {
    // Not awaited, so that the search starts while the window is still opening.
    const isShown = pool.sessions.showWindow('spinvault');
    expect(await find('Kilo Marsh', 'Seven Bridges')).toHaveLength(5);
    await isShown;
    await pool.hideWindow();
  });

  it('can be left to the user in the window of the site, and reported from there', async () => {
    const track = { artist: 'Kilo Marsh', title: 'Seven Bridges' };
    await searches.openSearch('spinvault', track);
    expect(pool.sessions.getCurrentlyAttachedSlug()).toBe('spinvault');
    expect(pool.session.view.url).toContain('/search?q=kilo+marsh+seven+bridges');
    const { html, screenshotBase64, searchUrl } = await searches.captureForReport('spinvault', track);
    expect(html).toContain('Seven Bridges');
    expect(screenshotBase64).toMatch(/^iVBOR/);
    // The report gives the address the window is at now, after openSearch has taken it to the
    // results.
    expect(searchUrl).toBe(pool.session.view.url);
    await pool.hideWindow();
  });
});
