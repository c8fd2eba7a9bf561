/*
 * Checks how requests to the cloud are built and how their answers are judged, with fetch and the
 * accounts mocked. The first group covers apiFetch and sendToCloud: who gets the token, what the
 * body is declared as, and what a 401 does. The second covers askCloud: addresses and queries,
 * reading by a schema, error texts and statuses that the caller handles.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { z } from 'zod';

const idToken = vi.fn<() => Promise<string | null>>();
// Vitest hoists this call, but the factory runs only when ./api is loaded. The dynamic import
// below makes that happen after idToken exists.
vi.mock('../accounts/accounts', () => ({ accounts: Promise.resolve({ idToken }) }));
vi.mock('../config/build-settings', () => ({ API_URL: 'https://cloud.example' }));
const { apiFetch, askCloud, cloudAddress, sendToCloud } = await import('./api');

const send = vi.fn<typeof fetch>();
vi.stubGlobal('fetch', send);

// By default someone is signed in and the cloud answers with an empty object. mockReset also
// removes what an earlier test had set up. The Response is new for each test because a body can be
// read only once.
beforeEach(() => {
  send.mockReset().mockResolvedValue(new Response('{}'));
  idToken.mockReset().mockResolvedValue('token');
});

describe('a request to the cloud', () => {
  // The token goes by origin, which includes the scheme: the same host over http gets none. With
  // requireAuth off, even the cloud itself gets none.
  test.each([
    ['/users/profile', {}, 'https://cloud.example/users/profile', 'Bearer token'],
    ['https://cloud.example/playlists', {}, 'https://cloud.example/playlists', 'Bearer token'],
    ['https://elsewhere.example/playlists', {}, 'https://elsewhere.example/playlists', undefined],
    ['http://cloud.example/playlists', {}, 'http://cloud.example/playlists', undefined],
    ['/shared/1', { requireAuth: false }, 'https://cloud.example/shared/1', undefined],
  ])('to %s with %o carries the token only to the cloud itself', async (target, options, url, authorization) => {
    await apiFetch(target, options);
    expect(send).toHaveBeenCalledWith(url, { headers: authorization ? { Authorization: authorization } : {} });
  });

  // An empty object still counts as a body and is sent as "{}". A form gets no Content-Type here,
  // because fetch has to write it together with the boundary that separates the parts.
  test.each([
    [undefined, undefined, {}],
    [{}, '{}', { 'Content-Type': 'application/json' }],
    [new FormData(), expect.any(FormData), {}],
  ])('with the body %o says what it holds', async (value, body, headers) => {
    await sendToCloud(['users', 'profile'], { method: 'POST', body: value, requireAuth: false });
    const request = expect.objectContaining({ method: 'POST', body, headers });
    expect(send).toHaveBeenCalledWith('https://cloud.example/users/profile', request);
  });

  test('is not sent for nobody', async () => {
    idToken.mockResolvedValue(null);
    await expect(apiFetch('/users/profile')).rejects.toThrow('Authentication required');
    // The missing token stops the request before fetch is called.
    expect(send).not.toHaveBeenCalled();
  });

  test('fails when the cloud refuses the token, and hands back every other answer', async () => {
    send.mockResolvedValueOnce(new Response(null, { status: 401 }));
    await expect(apiFetch('/users/profile')).rejects.toThrow('Authentication failed. Please log in again.');
    // Only a 401 throws here. Judging a 503 is left to the caller.
    send.mockResolvedValueOnce(new Response(null, { status: 503 }));
    expect((await apiFetch('/users/profile')).status).toBe(503);
  });
});

describe('a question to the cloud', () => {
  const recipe = z.object({ id: z.string() });

  test('is asked with its query and answered by the schema', async () => {
    send.mockResolvedValue(Response.json({ id: '7', extra: true }));
    const query = { artist: 'Ada & Bo', genres: ['House', 'Trap'], bpm: undefined, page: 2 };
    // The schema drops the unknown field "extra". In the address, the slash within an id is
    // encoded, a list repeats its parameter, and the undefined bpm is missing.
    expect(await askCloud(recipe, ['pools', 'a/b', 4], { query })).toEqual({ id: '7' });
    const url = 'https://cloud.example/pools/a%2Fb/4?artist=Ada+%26+Bo&genres=House&genres=Trap&page=2';
    expect(send).toHaveBeenCalledWith(url, expect.objectContaining({ method: 'GET' }));

    // The number 7 is no string, so the schema rejects it. askCloud logs that before it throws,
    // hence the silenced console.
    vi.spyOn(console, 'error').mockReturnValueOnce();
    send.mockResolvedValue(Response.json({ id: 7 }));
    await expect(askCloud(recipe, ['pools'])).rejects.toThrow('cannot read');
  });

  test('says that the cloud cannot be reached when its answer breaks off', async () => {
    // fetch itself succeeds here; the error comes only when the body is read. It must get the same
    // reason as a request without any answer.
    const body = new ReadableStream({ start: (stream) => stream.error(new TypeError('network error')) });
    send.mockResolvedValue(new Response(body));
    await expect(askCloud(recipe, ['pools'])).rejects.toMatchObject({ reason: { key: 'cloud-unreachable' } });
  });

  // encodeURIComponent leaves dots as they are, and a URL parser resolves "." and ".." as steps,
  // so such ids would point to another place. An id like "%2e%2e" gets its percent signs encoded
  // and stays an ordinary step.
  test.each(['.', '..', ''])('never leaves its place by the id "%s"', (id) => {
    expect(() => cloudAddress(['playlists', 'curated', id])).toThrow('cannot be a part');
    expect(new URL(cloudAddress(['curated', '%2e%2e', '../x', '..\\x']), 'https://cloud.example').pathname).toBe(
      '/curated/%252e%252e/..%2Fx/..%5Cx',
    );
  });

  const refusal = { status: 409, statusText: 'Conflict' };
  // Without a failure, the text is the bare status. A string is followed by the status and the raw
  // body, while a function writes the whole text and can use the reason, here the body's message.
  test.each([
    [undefined, 'HTTP 409: Conflict'],
    ['Failed to save recipe', 'Failed to save recipe (409 Conflict): {"message":"It exists"}'],
    [({ status, reason }: { status: number; reason: string }) => `${status} - ${reason}`, '409 - It exists'],
  ])('fails in the words of the caller: %s', async (failure, message) => {
    send.mockImplementation(async () => Response.json({ message: 'It exists' }, refusal));
    await expect(askCloud(recipe, ['pools'], { failure })).rejects.toMatchObject({ message, status: 409 });
  });

  test('leaves to the caller what the caller reads itself', async () => {
    // Naming 401 here keeps apiFetch from throwing, so the answer reaches the function; the same
    // request without it fails as usual. A function may return undefined, as for 404: that counts
    // as the answer, not as a status left unread.
    const on = { 401: () => 'signed out' as const, 404: () => undefined };
    send.mockImplementation(async () => new Response(null, { status: 401 }));
    expect(await askCloud(recipe, ['token'], { on })).toBe('signed out');
    await expect(askCloud(recipe, ['token'])).rejects.toThrow('Authentication failed. Please log in again.');
    send.mockImplementation(async () => new Response(null, { status: 404 }));
    expect(await sendToCloud(['token'], { on })).toBeUndefined();
  });
});
