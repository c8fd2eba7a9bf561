/*
 * Runs fetchBrivoraEventDetail against a small service held in memory. The requests go through the
 * stubbed RendererBridge, which answers from the table of paths in known, while the stubbed fetch
 * hands out and renews tokens. Both share validToken and renewals, and beforeEach resets these
 * with the table, so a test only changes what it is about before it calls the function.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { BrivoraSong } from './brivora-records';

// These mocks have to be in place before the module under test loads, which is why it is imported
// dynamically below them.
vi.mock('../accounts/accounts', () => ({ accounts: Promise.resolve({ idToken: async () => 'user' }) }));
vi.mock('../config/build-settings', () => ({ API_URL: 'https://cloud.example' }));
const { fetchBrivoraEventDetail } = await import('./event-detail');

/** What the service has below each address. An error is its refusal. */
let known: Record<string, unknown>;
/**
 * The one token that invoke accepts. A test makes every token the client may hold run out by
 * setting it to something else.
 */
let validToken: string;
let renewals: number;

/**
 * Refuses a wrong token before it looks at the path, then answers 404 for what the table lacks.
 * Arrays are cut into pages, by limit and offset or by page and per_page: page 2 at 100 a page
 * starts at 100, which leaves 30 of 130 requests.
 */
const invoke = async (_channel: string, { path, accessToken }: { path: string; accessToken: string }) => {
  if (accessToken !== validToken) throw new Error('Brivora API 401: The token has run out');
  const { pathname, searchParams } = new URL(path, 'https://events.example');
  const answer = known[pathname];
  if (answer === undefined) throw new Error('Brivora API 404: Not found');
  if (answer instanceof Error) throw answer;
  if (!Array.isArray(answer)) return answer;
  const size = Number(searchParams.get('limit') ?? searchParams.get('per_page'));
  const start = Number(searchParams.get('offset') ?? (Number(searchParams.get('page')) - 1) * size);
  // The bucket comes under songs and other lists under data, so both shapes of answer are read.
  const name = pathname.endsWith('bucket') ? 'songs' : 'data';
  return { [name]: answer.slice(start, start + size) };
};
vi.stubGlobal('RendererBridge', { ipc: { invoke } });
// Only the refresh address makes a new token valid. Any other address repeats the current number,
// which after validToken was changed by hand is still refused.
vi.stubGlobal('fetch', async (url: string) => {
  if (url.endsWith('/brivora/auth/refresh')) {
    renewals += 1;
    validToken = `token ${renewals}`;
    return Response.json({ accessToken: validToken });
  }
  return Response.json({ accessToken: `token ${renewals}` });
});

/**
 * Silenced, but still counted for the test of failing guest requests.
 */
const warn = vi.spyOn(console, 'warn').mockReturnValue();
const song = (id: string, more: Partial<BrivoraSong> = {}): BrivoraSong => ({ id, title: id, artist: 'Ada', ...more });

beforeEach(() => {
  warn.mockClear();
  validToken = 'token 0';
  renewals = 0;
  known = {
    '/events/ev': { id: 'ev', eventName: 'Noor & Eli' },
    '/timelines/event/ev': {
      id: 'timeline',
      items: [
        { id: 'dance', songAssignments: [{ order: 1, song: song('both') }, { order: 2 }] },
        {
          id: 'party',
          songAssignments: [
            { order: 4, song: song('both') },
            { order: 5, song: song('late') },
          ],
        },
      ],
    },
    '/music/plans/ev': { id: 'plan', notes: '' },
    '/music/plans/plan/bucket': [song('first'), song('both'), ...Array.from({ length: 600 }, (_, at) => song(`${at}`))],
    '/music/plans/plan/requests': Array.from({ length: 130 }, (_, id) => ({ id: `${id}`, title: 'Harbour' })),
  };
});

test('reads all songs, each once with its places, and all wishes of the guests', async () => {
  const { musicPlan, timeline } = await fetchBrivoraEventDetail('ev');
  expect(timeline?.items).toHaveLength(2);
  // Taking out the 600 numbered songs leaves the two named ones of the bucket, then the one that
  // only the timeline has.
  expect(musicPlan?.songs.map(({ id }) => id).toSpliced(2, 600)).toEqual(['first', 'both', 'late']);
  expect(musicPlan?.songs[1]?.timelineItems.map(({ timelineItemId, order }) => [timelineItemId, order])).toEqual([
    ['dance', 1],
    ['party', 4],
  ]);
  // There are 603 songs in all. Two of them, "both" and "late", have places in the timeline, which
  // leaves 601.
  expect(musicPlan?.bucketSongs).toHaveLength(601);
  expect(musicPlan?.guestRequests).toHaveLength(130);
});

// The event, its timeline and its plan are requested at the same time and all refused, yet they
// have to share a single refresh.
test('a token that has run out is renewed once for everything that is read together', async () => {
  validToken = 'another';
  expect((await fetchBrivoraEventDetail('ev')).eventName).toBe('Noor & Eli');
  expect(renewals).toBe(1);
});

test('what an event does not have is no failure', async () => {
  known = { '/events/ev': known['/events/ev'], '/timelines/event/ev': known['/timelines/event/ev'] };
  expect((await fetchBrivoraEventDetail('ev')).musicPlan?.songs.map(({ id }) => id)).toEqual(['both', 'late']);
  known = { '/events/ev': known['/events/ev'] };
  expect(await fetchBrivoraEventDetail('ev')).toMatchObject({ timeline: null, musicPlan: null, eventContacts: [] });
  await expect(fetchBrivoraEventDetail('other')).rejects.toThrow('Brivora API 404');
});

test('a member of another kind than it should be keeps nobody from the rest', async () => {
  // Numbers as ids become text, and entries that are null drop out, while a song with unreadable
  // tags stays.
  known = {
    '/events/ev': { id: 'ev', eventName: 42, contact: 'x', venues: [null, { name: 'Boathouse', city: {} }], stats: [] },
    '/timelines/event/ev': {
      items: [null, { id: 5, name: {}, songAssignments: [null, { song: { id: 1, title: 'A', tags: 'Fun' } }] }],
    },
  };
  const { venues, timeline, musicPlan } = await fetchBrivoraEventDetail('ev');
  expect(venues).toEqual([{ name: 'Boathouse', city: null }]);
  expect(timeline?.items).toHaveLength(1);
  expect(musicPlan?.songs).toMatchObject([{ id: '1', title: 'A', timelineItems: [{ timelineItemId: '5' }] }]);
});

// A 403 is an expected answer and stays silent. A 500 is warned of once, and the event still opens
// with no requests.
test.each([
  [403, 0],
  [500, 1],
])('guests whose wishes answer %i keep no event closed', async (status, warnings) => {
  known['/music/plans/plan/requests'] = new Error(`Brivora API ${status}: No`);
  expect((await fetchBrivoraEventDetail('ev')).musicPlan?.guestRequests).toEqual([]);
  expect(warn).toHaveBeenCalledTimes(warnings);
});
