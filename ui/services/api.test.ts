import { beforeEach, describe, expect, test, vi } from 'vitest';

const idToken = vi.fn<() => Promise<string | null>>();
vi.mock('../accounts/accounts', () => ({ accounts: Promise.resolve({ idToken }) }));
vi.mock('../config/build-settings', () => ({ API_URL: 'https://cloud.example' }));
const { apiFetch, apiPost } = await import('./api');

const send = vi.fn<typeof fetch>();
vi.stubGlobal('fetch', send);

beforeEach(() => {
  send.mockReset().mockResolvedValue(new Response('{}'));
  idToken.mockReset().mockResolvedValue('token');
});

describe('a request to the cloud', () => {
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

  test.each([
    [undefined, undefined, {}],
    [{}, '{}', { 'Content-Type': 'application/json' }],
  ])('with the body %o says what it holds', async (value, body, headers) => {
    await apiPost('/users/profile', value, { requireAuth: false });
    expect(send).toHaveBeenCalledWith('https://cloud.example/users/profile', { method: 'POST', body, headers });
  });

  test('is not sent for nobody', async () => {
    idToken.mockResolvedValue(null);
    await expect(apiFetch('/users/profile')).rejects.toThrow('Authentication required');
    expect(send).not.toHaveBeenCalled();
  });

  test('fails when the cloud refuses the token, and hands back every other answer', async () => {
    send.mockResolvedValueOnce(new Response(null, { status: 401 }));
    await expect(apiFetch('/users/profile')).rejects.toThrow('Authentication failed. Please log in again.');
    send.mockResolvedValueOnce(new Response(null, { status: 503 }));
    expect((await apiFetch('/users/profile')).status).toBe(503);
  });
});
