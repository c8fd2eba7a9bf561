import { expect, test, vi } from 'vitest';

const apiGet = vi.fn<(path: string) => Promise<Response>>();
vi.mock('../../services/api', () => ({ apiGet }));
const { fetchProfile } = await import('./profile-record');

test.each([
  [{ djTypes: ['House', 'Techno'] }, { djTypes: ['House', 'Techno'] }],
  [{ djTypes: 'House' }, { djTypes: ['House'] }],
  [{ djType: 'Techno' }, { djTypes: ['Techno'] }],
  [
    { city: 'Lyon', bio: null, djTypes: null },
    { city: 'Lyon', djTypes: [] },
  ],
])('the record %o reads as %o', async (stored, record) => {
  apiGet.mockResolvedValue(Response.json(stored));
  expect(await fetchProfile()).toEqual(record);
});
