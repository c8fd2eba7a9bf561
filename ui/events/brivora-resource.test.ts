/*
 * Checks which failures count as a lost Brivora connection, both for plain error messages and for
 * a token request that a stubbed cloud answers with 401.
 */
import { expect, test, vi } from 'vitest';

vi.mock('../accounts/accounts', () => ({ accounts: Promise.resolve({ idToken: async () => 'user' }) }));
vi.mock('../config/build-settings', () => ({ API_URL: 'https://cloud.example' }));
const { fetchBrivoraToken, isBrivoraConnectionLost } = await import('./brivora-resource');

test.each([
  ['Brivora API 401: The token has run out', true],
  ['Brivora API 500: Database not connected', false],
])('"%s" means a lost connection: %s', (message, isLost) =>
  expect(isBrivoraConnectionLost(new Error(message))).toBe(isLost),
);

test.each([
  ['the account of the events service', '/token', true],
  ['its own user', '/', false],
])('a cloud that does not know %s any more', async (_whom, refused, isLost) => {
  // With '/token' only the token call is refused, so the status question after it succeeds and the
  // refusal stands. '/' is in every address, so the status question fails too and its own error
  // comes out.
  vi.stubGlobal('fetch', async (url: string) =>
    url.includes(refused) ? new Response(null, { status: 401 }) : Response.json({ connected: true }),
  );
  const error = await fetchBrivoraToken().catch((reason) => reason);
  expect(isBrivoraConnectionLost(error)).toBe(isLost);
});
