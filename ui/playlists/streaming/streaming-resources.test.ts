import { QueryClient } from '@tanstack/react-query';
import { afterAll, expect, test, vi } from 'vitest';
import type { Routes } from '../../../tests/cloud/routes';
import { streamingRoutes } from '../../../tests/cloud/streaming';
import { StandInCloud } from '../../../tests/stand-in-cloud';

const songs = Array.from({ length: 130 }, (_, number) => ({ artist: 'Ada', title: `Song ${number}` }));
/**
 * Each "/" becomes "%2F" in a query, so 700 of them take 2100 characters, more than the 2048 that
 * an address may have.
 */
const LONG_CURSOR = '/'.repeat(700);

/** Its list is as short as its cursor is long. */
const longCursor: Routes = {
  'GET /tidal/album/:id': ({ params }) => ({
    data: { ...params, name: 'Long', pagination: { cursor: LONG_CURSOR } },
    tracks: [{ id: '1', name: 'One' }],
  }),
  'POST /tidal/album/:id': ({ params, body }) => ({
    data: { ...params, name: 'Long' },
    tracks: [{ id: '2', name: body.cursor === LONG_CURSOR ? 'Two' : 'Another' }],
  }),
};

/** Most songs were taken back, and one is a file of the playlist's owner. */
const withGaps: Routes = {
  'GET /spotify/playlist/gaps': ({ query }) => ({
    data: { id: 'gaps', name: 'Gaps' },
    tracks: [{ id: '1', name: 'One' }, null, null, null, null, { id: null, name: 'Own' }].slice(
      Number(query.get('offset')),
      Number(query.get('offset')) + 2,
    ),
  }),
};

const cloud = await StandInCloud.start([
  longCursor,
  withGaps,
  streamingRoutes([
    { id: 'undercounted', name: 'Undercounted', songs, total: 20 },
    { id: 'overcounted', name: 'Overcounted', songs, total: 900 },
    { id: 'endless', name: 'Endless', songs, isEndless: true },
  ]),
]);
afterAll(() => cloud.stop());
// doMock is not hoisted as mock is, so it can use cloud.url, but it affects only later imports.
// That is why the module comes through a dynamic import below.
vi.doMock('../../config/build-settings', () => ({ API_URL: cloud.url }));
vi.doMock('../../accounts/accounts', () => ({ accounts: { idToken: async () => 'somebody' } }));
const { joinPages, streamingResource } = await import('./streaming-resources');

async function readAll(sourceType: string, resourceType: string, playlistId: string) {
  // Emptied so that a test counts its own requests and not those of the one before.
  cloud.requests.length = 0;
  const query = streamingResource({ sourceType, resourceType, playlistId });
  // A new client each time, because the data never goes stale and would be answered from the
  // cache. 99 is just an upper limit: the fetch ends earlier when there is no next page.
  const { pages } = await new QueryClient().fetchInfiniteQuery({ ...query, pages: 99 });
  return joinPages(pages, playlistId)?.tracks.map(({ name }) => name);
}

test.each([
  ['spotify', 'playlist', 'undercounted', 3],
  ['spotify', 'artist', 'overcounted', 3],
  ['apple_music', 'album', 'undercounted', 3],
  // The two that bring nothing new are the last.
  ['tidal', 'playlist', 'endless', 5],
])('%s: the whole %s comes, whatever the service says of its length (%s)', async (source, kind, id, requests) => {
  expect(await readAll(source, kind, id)).toEqual(songs.map(({ title }) => title));
  expect(cloud.requests).toHaveLength(requests);
});

test('a mark of the next page that is too long for an address goes another way', async () => {
  expect(await readAll('tidal', 'album', 'long')).toEqual(['One', 'Two']);
});

// Two places come per answer, and the second answer holds nothing but nulls. The reading must go
// on past it and count the empty places, or "Own" at place 5 is missed.
test('songs that are gone at the service take no other one with them', async () => {
  expect(await readAll('spotify', 'playlist', 'gaps')).toEqual(['One', 'Own']);
});
