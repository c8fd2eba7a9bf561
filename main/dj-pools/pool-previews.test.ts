/*
 * Checks which preview addresses are let through, what type the sound is played as, which fetch
 * carries the sign-in, and where a transfer is cut off. The tests share one `PoolPreviews` with a
 * single pool, and call its two serving methods with requests like those of the window. The global
 * `fetch` is spied on wherever it matters, so the answers come from the test itself.
 */
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { installTestShell } from '../../platform/testing';
import { PoolPreviews, type PreviewPool } from './pool-previews';

/**
 * The two hosts stand in different lists on purpose: `pool.example` passes only with the ending of
 * a sound file, `audio.pool.example` with any path.
 */
const pool: PreviewPool = {
  slug: 'heavy-hits',
  hosts: ['pool.example'],
  previewHosts: ['audio.pool.example'],
  // Its answer differs from that of the mocked global `fetch`, so the body tells which of the two
  // was used.
  fetchSignedIn: async () => answer('signed in'),
};
const previews = new PoolPreviews(() => [pool], 'cdn.city.example');

beforeAll(() => {
  installTestShell();
});
afterEach(() => vi.restoreAllMocks());

function answer(body: BodyInit | null, headers: Record<string, string> = { 'Content-Type': 'audio/mpeg' }): Response {
  return new Response(body, { headers });
}

/**
 * Without a target, `u` is left out altogether. The slug is empty unless given, and so names no
 * pool.
 */
function ask(serve: (request: Request) => Promise<Response>, target?: string, slug = ''): Promise<Response> {
  const query = target === undefined ? '' : `?u=${encodeURIComponent(target)}&slug=${slug}`;
  return serve(new Request(`harbenlow://preview${query}`));
}

describe('previews of record pools', () => {
  // 400 is for an address that is missing or cannot be parsed, 403 for one that is understood but
  // not allowed. The last row has a known host, but its path `/stream` has no sound ending, and
  // the host is not one for previews only.
  it.each([
    ['DJ City', undefined, 400],
    ['DJ City', 'no address', 400],
    ['DJ City', 'http://cdn.city.example/preview/a.mp3', 403],
    ['DJ City', 'https://elsewhere.example/preview/a.mp3', 403],
    ['DJ City', 'https://cdn.city.example/other/a.mp3', 403],
    ['DJ City', 'https://cdn.city.example/preview/a.html', 403],
    ['pool', 'http://pool.example/a.mp3', 403],
    ['pool', 'https://elsewhere.example/a.mp3', 403],
    ['pool', 'https://pool.example/stream?id=5', 403],
  ])('%s refuses %s', async (kind, target, status) => {
    const fetched = vi.spyOn(globalThis, 'fetch');
    const response = await ask(kind === 'pool' ? previews.servePool : previews.serveDjCity, target);
    expect(response.status).toBe(status);
    expect(fetched).not.toHaveBeenCalled();
  });

  it('plays a DJ City preview', async () => {
    // The server's `text/plain` must lose against the fixed type, and the ending in capitals must
    // still count.
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(answer('sound', { 'Content-Type': 'text/plain' }));
    const response = await ask(previews.serveDjCity, 'https://cdn.city.example/preview/a.MP3');
    expect(response.headers.get('Content-Type')).toBe('audio/mpeg');
    expect(await response.text()).toBe('sound');
  });

  // In the first row the ending decides although the server says otherwise. The others have no
  // ending, so the announced type decides, without its capitals and parameters. The 415 carries
  // the type that a `Response` gives itself for a text.
  it.each([
    ['by its name', 'https://pool.example/a.ogg', 'text/plain', 200, 'audio/ogg'],
    ['by what the server says', 'https://audio.pool.example/5', 'Audio/WAV; x=1', 200, 'audio/wav'],
    ['as the video it comes in', 'https://audio.pool.example/5', 'video/quicktime', 200, 'video/mp4'],
    ['not when it is no sound', 'https://audio.pool.example/5', 'text/html', 415, 'text/plain;charset=UTF-8'],
  ])('plays a pool preview %s', async (_name, target, type, status, playedAs) => {
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(answer('sound', { 'Content-Type': type }));
    const response = await ask(previews.servePool, target);
    expect([response.status, response.headers.get('Content-Type')]).toEqual([status, playedAs]);
  });

  it('takes the sign-in of a pool only to its own preview hosts', async () => {
    // Makes a new answer for every call, because the body of a `Response` can be read only once.
    vi.spyOn(globalThis, 'fetch').mockImplementation(async () => answer('nobody'));
    const said = async (target: string, slug: string) => (await ask(previews.servePool, target, slug)).text();
    expect(await said('https://audio.pool.example/a.mp3', 'heavy-hits')).toBe('signed in');
    expect(await said('https://audio.pool.example/a.mp3', 'other')).toBe('nobody');
    expect(await said('https://pool.example/a.mp3', 'heavy-hits')).toBe('nobody');
  });

  it('stops at 20 MB, announced or not', async () => {
    const fetched = vi.spyOn(globalThis, 'fetch');
    // 20 * 1024 * 1024 is 20,971,520, so this is one byte over the limit.
    fetched.mockResolvedValueOnce(answer(null, { 'Content-Length': '20971521' }));
    expect((await ask(previews.servePool, 'https://pool.example/a.mp3')).status).toBe(502);

    // This answer has no `Content-Length`, so it gets past the first check. The limit shows only
    // while the body is read, which is why the reading fails and not the request.
    fetched.mockResolvedValueOnce(answer(new Uint8Array(20_971_521)));
    const endless = await ask(previews.servePool, 'https://pool.example/a.mp3');
    await expect(endless.arrayBuffer()).rejects.toThrow('Preview exceeded max size');
  });

  it('tells the player when the pool cannot be reached', async () => {
    vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('redirected'));
    expect((await ask(previews.servePool, 'https://pool.example/a.mp3')).status).toBe(502);
  });
});
