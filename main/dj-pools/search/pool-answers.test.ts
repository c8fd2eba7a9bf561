/*
 * Feeds made-up answers to the code that reads a pool's JSON, its previews and its pages, without
 * a network or a browser. The view is a bare object whose runScript returns the text a page script
 * would, so a search passes through the real request and mapping code. The recipe and the two
 * settings objects are shared by the tests, which spread them into new objects when a case needs
 * more fields. Tests that replace the clock have to put the real one back.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { PoolApiConfig, PoolPreviewResolve } from '../../../common/dj-pool-recipes';
import type { SiteView } from '../../../platform/shell-sites';
import { buildPlaceholderRecipe } from '../catalogue/pool-recipes';
import { mapApiResponseToVariants, searchTrackViaApi } from './api-search';
import { withoutTypedValues } from './page-html';
import { assertApiHostAllowed, fetchJsonInView } from './pool-requests';
import { resolvePreview } from './previews';
import { resolveRowPreview } from './result-rows';

const recipe = buildPlaceholderRecipe('https://www.pool.co.uk/');
/**
 * An answer is walked by these paths: data.items gives the songs, by.name reaches into a nested
 * object, and each entry of a song's files becomes a version of its own.
 */
const api: PoolApiConfig = {
  searchUrlTemplate: 'https://api.pool.co.uk/search?q={query}',
  resultsPath: 'data.items',
  fieldMap: { id: 'id', artist: 'by.name', title: 'title', mix: 'mix' },
  variants: { path: 'files', idField: 'id', labelField: 'kind' },
  preview: { urlField: 'sample', tokenField: 'token' },
  download: { urlTemplate: '', signedUrlField: '' },
};
/**
 * The token takes the place of {value} in the body, encoded for a form: "a b" is sent as id=a%20b.
 */
const settings: PoolPreviewResolve = {
  method: 'POST',
  urlTemplate: 'https://www.pool.co.uk/sign',
  bodyTemplate: 'id={value}',
  fileField: 'file',
};

describe('the JSON interface of a pool', () => {
  it('lists the versions that have a number', () => {
    // The entry without an id is dropped before versions are counted, so Dirty, third in this
    // list, gets the id pool:1:1. Ids may be text or numbers; "5" comes out as the number 5.
    const files = [{ id: '5', kind: 'Clean' }, { kind: 'None' }, { id: 6, kind: 'Dirty', token: 't' }];
    const song = { id: 1, by: { name: 'Band' }, title: 'Song', sample: 'https://cdn.net/1' };
    // Three kinds of item: null, a song whose id is empty and a usable one. Just the last may
    // yield versions.
    const answer = { data: { items: [null, { ...song, id: '', files }, { ...song, mix: 'Extended', files }] } };
    const playing = { ...recipe, previewHosts: ['cdn.net'], previewResolve: settings };
    const variants = mapApiResponseToVariants(api, answer, { slug: 'pool', recipe: playing });
    // Against an array, toMatchObject also compares the length, so a version too many fails here
    // even though unlisted fields are ignored.
    expect(variants).toMatchObject([
      {
        id: 'pool:1:0',
        artist: 'Band',
        title: 'Song (Extended)',
        previewUrl: 'https://cdn.net/1',
        apiDownload: { rid: 1, tid: 5 },
      },
      { id: 'pool:1:1', variantLabel: 'Dirty', previewToken: 't', apiDownload: { rid: 1, tid: 6 } },
    ]);
    // Elsewhere neither could be played.
    for (const variant of mapApiResponseToVariants(api, answer, { slug: 'pool', recipe }))
      expect(Object.keys(variant).filter((name) => name.startsWith('preview'))).toEqual([]);
    // An object where the list should be counts as no results and does not throw.
    expect(mapApiResponseToVariants(api, { data: { items: {} } }, { slug: 'pool', recipe })).toEqual([]);
  });

  const search = (...answers: { status?: number; url?: string; body?: string }[]) => {
    // Each request takes the next answer from the queue. Once it is used up, requests get status
    // 200 with an empty body.
    const runScript = vi.fn(async () => {
      const { status = 200, url = 'https://api.pool.co.uk/search', body = '' } = answers.shift() ?? {};
      return JSON.stringify({ isSuccess: status < 300, status, url, body });
    });
    const view = { runScript } as unknown as SiteView;
    // Signing in succeeds only while an answer is still queued. With a 401 followed by "{}" one is
    // left, so the search can be repeated; after the lone redirect to the login page none is, and
    // the search ends with "Not signed in".
    const signIn = async () => answers.length > 0;
    const signal = new AbortController().signal;
    return searchTrackViaApi(
      { view, slug: 'pool', api, ownRecipe: recipe, signal, signIn },
      { artist: 'A', title: 'B' },
    );
  };

  // An empty body with status 200 means nothing was found, while HTML with the same status is a
  // failure, since it cannot be read as JSON.
  it.each([
    ['an empty answer', [{}], undefined],
    ['a page of maintenance', [{ body: '<h1>Back soon</h1>' }], 'Search request failed — try again.'],
    ['an error', [{ status: 500 }], 'Search request failed — try again.'],
    ['a way to its sign-in', [{ url: 'https://www.pool.co.uk/login' }], 'Not signed in'],
    ['the same after which it lets the user in', [{ status: 401 }, { body: '{}' }], undefined],
  ])('answers a search with %s', async (_what, answers, failure) => {
    if (failure) await expect(search(...answers)).rejects.toThrow(failure);
    else expect(await search(...answers)).toEqual([]);
  });

  // Upper case and a final dot do not change whose host it is. In pool.co.uk.evil.net the pool's
  // name is merely a prefix, and the domain is another's.
  it.each([
    ['https://www.pool.co.uk/a', undefined],
    ['https://files.POOL.co.uk./a', undefined],
    ['http://www.pool.co.uk/a', 'scheme must be https'],
    ['https://other.co.uk/a', 'other.co.uk'],
    ['https://pool.co.uk.evil.net/', 'pool.co.uk.evil.net'],
    ['pool', 'unparseable url'],
  ])('is asked at %s: %s', (address, refusal) => {
    const check = () => assertApiHostAllowed(address, recipe);
    if (refusal) expect(check).toThrow(`api host not allowed: ${refusal}`);
    else expect(check).not.toThrow();
  });
});

describe('the preview of a song', () => {
  // Each token case below freezes the clock, which would otherwise stay frozen for the tests after
  // it.
  afterEach(() => vi.useRealTimers());

  it('comes only from hosts of the pool', () => {
    const reading = { ...recipe, previewSelector: 'a', previewUrlAttribute: 'x', previewHosts: ['cdn.net'] };
    expect(resolveRowPreview(reading, 'https://cdn.net/a.mp3')).toEqual({ previewUrl: 'https://cdn.net/a.mp3' });
    expect(resolveRowPreview(reading, 'https://evil.net/a.mp3')).toEqual({});
    expect(resolveRowPreview(reading, 'http://cdn.net/a.mp3')).toEqual({});
    // Even the pool's own host is refused here, because previewHosts names only cdn.net.
    expect(resolveRowPreview(reading, 'https://www.pool.co.uk/a')).toEqual({});
    const template = { ...reading, previewUrlTemplate: 'https://cdn.net/{value}.mp3' };
    // The value is encoded before it enters the template. Its slash becomes %2F, so it stays one
    // path segment and cannot climb to another folder.
    expect(resolveRowPreview(template, '../a b')).toEqual({ previewUrl: 'https://cdn.net/..%2Fa%20b.mp3' });
  });

  // Shaped like a JWT: three parts joined by dots, the middle one holding the expiry in seconds.
  // The outer parts are mere filler.
  const tokenUntil = (seconds: number) => `a.${Buffer.from(JSON.stringify({ exp: seconds })).toString('base64url')}.c`;

  it.each([
    ['a b', { file: '/x/1.MP4?s=1' }, { audioUrl: 'https://www.pool.co.uk/x/1.MP4?s=1', mediaKind: 'video' }],
    [tokenUntil(101), { file: 'https://cdn.net/1.mp3' }, { audioUrl: 'https://cdn.net/1.mp3', mediaKind: 'audio' }],
    [tokenUntil(100), { file: 'https://cdn.net/1.mp3' }, { expired: true }],
    ['a', { file: 'http://cdn.net/1.mp3' }, { expired: true }],
    ['a', { file: ' ' }, { expired: true }],
  ])('with the token %s and the answer %o', async (token, json, expected) => {
    // The clock stands at 100.5 seconds, so a token that lasts until 101 is still good and one
    // until 100 has expired.
    vi.useFakeTimers({ now: 100_500 });
    const ask = vi.fn(async () => ({ ok: true, json, loginRedirect: false }));
    expect(await resolvePreview(token, settings, recipe, ask)).toMatchObject(expected);
    if (token === 'a b') {
      const request = { method: 'POST', body: 'id=a%20b', contentType: 'application/x-www-form-urlencoded' };
      expect(ask).toHaveBeenCalledWith(settings.urlTemplate, request);
    }
  });
});

it('lets no site that never answers keep its view from others', async () => {
  vi.useFakeTimers();
  // Never settles by itself and rejects only on abort, like a page whose request hangs.
  const runScript = (_code: string, signal: AbortSignal) =>
    new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  const view = { runScript } as unknown as SiteView;
  // Not awaited yet: the promise cannot settle until the fake clock has run past the time limit.
  const answer = fetchJsonInView(view, 'https://www.pool.co.uk/', {}, new AbortController().signal);
  await vi.runAllTimersAsync();
  expect(await answer).toMatchObject({ ok: false, status: 0 });
  vi.useRealTimers();
});

it('keeps passwords and hidden tokens out of a page that is sent to the makers', () => {
  // Awkward on purpose: a ">" inside a quoted attribute, a value placed before its type, and a
  // password field known only by its name, with a capital letter.
  const html = `<input type="hidden" name="csrf" data-x="a > b" value="s1"><input value="s2" type="password">
    <input type="text" name="Password" value="s3"><input name="q" value="song">`;
  const sent = withoutTypedValues(html);
  expect(sent).not.toMatch(/s[123]/);
  expect(sent).toContain('name="q" value="song"');
  expect(sent).toContain('data-x="a > b" value=""');
});
