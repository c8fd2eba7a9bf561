/*
 * Checks how fetchProfile reads stored records: a single or older djType value becomes a list,
 * null becomes empty, and a 404 gives undefined. Accounts, settings and fetch are replaced, so no
 * request leaves the test.
 */
import { expect, test, vi } from 'vitest';

vi.mock('../../accounts/accounts', () => ({ accounts: Promise.resolve({ idToken: async () => 'token' }) }));
vi.mock('../../config/build-settings', () => ({ API_URL: 'https://cloud.example' }));
const send = vi.fn<typeof fetch>();
vi.stubGlobal('fetch', send);
/**
 * Imported only once the replacements are in place, so that the module and what it loads meet the
 * stubbed fetch.
 */
const { fetchProfile } = await import('./profile-record');

test.each([
  [{ djTypes: ['House', 'Techno'] }, { djTypes: ['House', 'Techno'] }],
  [{ djTypes: 'House' }, { djTypes: ['House'] }],
  [{ djType: 'Techno' }, { djTypes: ['Techno'] }],
  [
    { city: 'Lyon', bio: null, djTypes: null },
    { city: 'Lyon', bio: '', djTypes: [] },
  ],
])('the record %o reads as %o', async (stored, record) => {
  send.mockResolvedValue(Response.json(stored));
  expect(await fetchProfile()).toMatchObject(record);
});

test('who has no record yet has none', async () => {
  send.mockResolvedValue(new Response(null, { status: 404 }));
  expect(await fetchProfile()).toBeUndefined();
});
