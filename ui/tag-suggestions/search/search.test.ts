import { setTimeout as inRealTime } from 'node:timers/promises';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SerializedTrack, TrackTags } from '../../../common/library';
import type { ApplyResult, SearchedTracks, TagSuggestion } from '../../../common/tags';
import { askedTitles, TAG_SEARCH, tagSearch } from '../../../tests/cloud/tag-search';
import { StandInCloud, type Trouble } from '../../../tests/stand-in-cloud';

const HOUR_MS = 3_600_000;

/** Happens while the cloud looks for an answer. */
let meanwhile: (() => void) | undefined;
/** Knows an album for every song. */
const routes = tagSearch(({ artist, title }) => {
  // Runs before the answer is built, so a test can step in while the request is still open.
  meanwhile?.();
  const bestMatch = {
    artist,
    title,
    album: `Album of ${title}`,
    genres: [],
    confidence: 90,
    popularity: 70,
    labels: [],
  };
  return { found: true, bestMatch, results: [{ source: 'discogs', confidence: 90, album: bestMatch.album }] };
});
const cloud = await StandInCloud.start([routes]);
const asked = () => askedTitles(cloud);
const trouble = (troubles: (Trouble | undefined)[]) => {
  cloud.troubles = { [TAG_SEARCH]: troubles };
};
const notices: unknown[] = [];
/**
 * Holds the mark that loadSuggestions leaves behind, so only a test that clears it sees old
 * suggestions dropped.
 */
const settings = new Map([['ai-suggestions-migration', '2025-01-14']]);
vi.stubGlobal('localStorage', {
  getItem: (key: string) => settings.get(key) ?? null,
  setItem: (key: string, value: string) => void settings.set(key, value),
});
// doMock is not hoisted, so it can use the address of the running cloud. It affects only later
// imports, which is why the modules under test are imported dynamically below.
vi.doMock('../../config/build-settings', () => ({ API_URL: cloud.url }));
vi.doMock('../../accounts/accounts', () => ({ accounts: { idToken: async () => 'token' } }));
vi.doMock('../../kit/notice', () => ({ showNotice: (notice: unknown) => notices.push(notice) }));
const { useMetadataSuggestionsStore } = await import('../suggestions-store');
const { useAutoApplySettingsStore } = await import('../auto-apply-settings');
const { onTagsApplied } = await import('../applied-tags');
const { AutomaticSearch } = await import('./automatic-search');
const { searchInputFor } = await import('./tracks-to-search');
const store = useMetadataSuggestionsStore.getState;
/**
 * Taken before any test has run, for beforeEach to put back.
 */
const initial = store();

/** The library as the main process keeps it. */
let tracks: Pick<SerializedTrack, 'id' | 'tags'>[];
/**
 * A key means that the track has been searched, even if its value is undefined because nothing was
 * found.
 */
let stored: Map<number, TagSuggestion | undefined>;
let apply: (trackId: number, tags: TrackTags) => ApplyResult;
let search: InstanceType<typeof AutomaticSearch>;
/**
 * Only moves forward from test to test: the time of the next allowed request lives in a module
 * variable that outlasts a test and is never set back.
 */
let begin = Date.now();

/**
 * Keyed by channel. One that is not listed answers undefined.
 */
const answers: Record<string, (...args: never[]) => unknown> = {
  'track:getAll': ({ limit, offset }: { limit: number; offset: number }) => waiting().slice(offset, offset + limit),
  'track:getById': (trackId: number) => tracks.find(({ id }) => id === trackId),
  'fingerprint:get-batch': () => [],
  'fingerprint:generate-status': () => ({ isGenerating: false }),
  'metadata-search-state:get-all': () => [...stored.values()].filter(Boolean),
  'metadata-search-state:count-pending': () => waiting().length,
  'metadata-search-state:clear': () => {
    stored.clear();
    return { success: true };
  },
  'metadata-search-state:mark-searched': ({ trackIds, suggestions }: SearchedTracks) => {
    // Marks all the tracks named, with undefined for those that have no suggestion.
    for (const id of trackIds) stored.set(id, suggestions?.[id]);
    return { success: true };
  },
  'metadata-search:apply-to-track': (trackId: number, tags: TrackTags) => apply(trackId, tags),
};
const waiting = () => tracks.filter(({ id }) => !stored.has(id));

beforeEach(() => {
  // Whatever is not listed stays real, so the traffic with the cloud goes on by itself.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  // Past all that earlier tests had to wait for.
  begin += 24 * HOUR_MS;
  vi.setSystemTime(begin);
  // Cloned as a message between processes would be, so the store never holds the objects that the
  // tests change.
  const invoke = async (channel: string, ...args: never[]) => structuredClone(answers[channel]?.(...args));
  vi.stubGlobal('RendererBridge', { ipc: { invoke } });
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'log').mockReturnValue();
  // The second argument replaces the state instead of merging into it, so no key of an earlier
  // test survives.
  useMetadataSuggestionsStore.setState(initial, true);
  cloud.requests.length = 0;
  trouble([]);
  notices.length = 0;
  stored = new Map();
  apply = (trackId) => ({ trackId, success: true });
  search = new AutomaticSearch();
});
afterEach(() => {
  search.stop();
  vi.useRealTimers();
});
afterAll(() => cloud.stop());

/**
 * Made so that the album is the one field to suggest: the artist is the same, the cloud names no
 * genres, and its popularity of 70 gives 4 stars, fewer than the 5 here.
 */
function library(count: number): void {
  tracks = Array.from({ length: count }, (_, id) => ({
    id,
    tags: { title: `Song ${id}`, artist: ['Ada'], rating: 5 },
  }));
}
/**
 * Reads the tracks anew at each call, so a test can keep the inputs from before a change.
 */
const inputs = () => tracks.map((track) => searchInputFor(track));

/** Lets the time of the page pass, and the cloud answer. */
async function pass(timeMs: number): Promise<void> {
  // The end is fixed once, by the fake clock. Each round waits 5 real milliseconds for the
  // network, then moves the fake time by a hundredth of the whole but at least a second: an hour
  // goes by in steps of 36 seconds.
  for (const end = Date.now() + timeMs; Date.now() < end; ) {
    await inRealTime(5);
    await vi.advanceTimersByTimeAsync(Math.max(1000, timeMs / 100));
  }
}
/**
 * Has no limit of its own; a condition that never comes true ends with the timeout of the test.
 */
async function until(isSo: () => boolean): Promise<void> {
  while (!isSo()) await pass(1000);
}

test('asks for every song until it is answered, and never again, through lost connections and answers that are none', async () => {
  // Five requests, the last for 5 songs. The second, third and fourth fail.
  library(45);
  trouble([
    undefined,
    'connection lost',
    { status: 200, body: '<html>' },
    { status: 500, body: '{"message":"Out of records"}' },
  ]);
  search.start();
  await until(() => store().searchErrors.length === 3);
  // The failing chunk is still pending when it is counted: (45 - 15) / 10 + 1 = 4.
  expect(store().searchErrors[2]).toBe('Chunk 4: Metadata search API failed: 500 - Out of records');
  await until(() => waiting().length === 0);
  expect([...store().suggestions.values()].map(({ fields }) => fields.album?.suggested)).toHaveLength(45);
  const [first, ...lost] = asked().slice(0, 4);
  // Without the three lost requests, each title was asked for exactly once.
  expect([first, ...asked().slice(4)].flat().sort()).toEqual(tracks.map(({ tags }) => tags?.title).sort());
  expect(lost.flat()).toHaveLength(30);
  await pass(HOUR_MS);
  // Five requests, and three more for the 30 lost songs.
  expect(asked()).toHaveLength(8);
});

// One second before the limit a suggestion is dropped; at the limit itself it stays.
test.each([
  ['2025-01-13T23:59:59.000Z', 0],
  ['2025-01-14T00:00:00.000Z', 1],
])('a window that forgot its settings finds suggestions of %s: %i stay', async (searchedAt, left) => {
  settings.clear();
  const album = { current: '', suggested: 'Album', confidence: 90, source: 'discogs' };
  stored.set(1, { trackId: 1, searchedAt, source: 'discogs', fields: { album }, allResults: [] } as TagSuggestion);
  await store().loadSuggestions();
  expect([store().suggestions.size, stored.size]).toEqual([left, left]);
  expect(settings.get('ai-suggestions-migration')).toBe('2025-01-14');
});

test('asks about a new song within a minute or two, though the last one came alone as well', async () => {
  library(1);
  search.start();
  await until(() => stored.size === 1);
  tracks.push({ id: 1, tags: { title: 'Song 1', artist: ['Ada'] } });
  await pass(130_000);
  expect(stored.size).toBe(2);
});

test('asks about other songs before those that the cloud could not answer for', async () => {
  // The first hundred requests, for songs 0 to 999, all fail. Two more cover the last 15 songs,
  // and only then does Song 0 get its second turn.
  library(1015);
  trouble(Array.from({ length: 100 }, () => ({ status: 500 })));
  search.start();
  while (asked().length <= 103) await pass(HOUR_MS);
  expect(
    asked()
      .slice(100, 104)
      .map(([title]) => title),
  ).toEqual(['Song 1000', 'Song 1010', 'Song 0', 'Song 10']);
});

test('waits as long as the cloud asks it to', async () => {
  library(20);
  // 1800 seconds are half an hour; a minute before that there must still be just the one request.
  trouble([{ status: 429, headers: { 'Retry-After': '1800' } }]);
  search.start();
  await pass(HOUR_MS / 2 - 60_000);
  expect(asked()).toHaveLength(1);
  await until(() => stored.size === 20);
});

test('stops for good when the cloud wants a new sign-in, and says so', async () => {
  // Enough for a second request, which must not follow.
  library(20);
  trouble([{ status: 401 }]);
  search.start();
  await until(() => notices.length > 0);
  expect(notices).toMatchObject([{ props: { failure: { reason: { key: 'sign-in-refused' } } } }]);
  expect(store().searchStatus).toBe('idle');
  await pass(HOUR_MS);
  expect(asked()).toHaveLength(1);
});

test('a cancelled search neither applies nor stores what was on its way, and leaves the next one alone', async () => {
  library(20);
  useAutoApplySettingsStore.setState({ autoApplyFields: ['album'] });
  apply = vi.fn(apply);
  // Cancels while the cloud is answering, so the answer reaches a search that is already stopped.
  meanwhile = () => store().cancelSearch();
  await store().startSearch(inputs());
  // Otherwise the next search would be cancelled as well.
  meanwhile = undefined;
  useAutoApplySettingsStore.setState({ autoApplyFields: [] });
  library(5);
  // Not awaited yet: the finished request makes the cloud off limits for 6.5 seconds of fake time,
  // which pass only within until.
  const next = store().startSearch(inputs());
  await until(() => store().searchStatus === 'complete');
  await next;
  expect(apply).not.toHaveBeenCalled();
  expect([...store().suggestions.keys()]).toEqual([0, 1, 2, 3, 4]);
  expect(stored.size).toBe(5);
});

test('a paused search goes on where it was, as one', async () => {
  library(30);
  void store().startSearch(inputs());
  await until(() => stored.size === 10);
  store().pauseSearch();
  // Resumed before the search has noticed the pause, so the one still running has to go on and no
  // second one may start beside it.
  void store().resumeSearch();
  await until(() => stored.size === 20);
  store().pauseSearch();
  // Long enough for the running search to reach its pause and end. The next resume starts a new
  // one from the 10 tracks still pending.
  await pass(60_000);
  expect(store()).toMatchObject({ searchStatus: 'paused', searchProgress: { searched: 20, total: 30, found: 20 } });
  void store().resumeSearch();
  await until(() => store().searchStatus === 'complete');
  // Three requests of ten show that no track was asked about twice.
  expect(asked().map((titles) => titles.length)).toEqual([10, 10, 10]);
});

test('leaves alone what the user has changed since the search began', async () => {
  library(3);
  const before = inputs();
  // Already has the album that the cloud will name, so it counts as searched but gets no
  // suggestion.
  tracks[0] = { id: 0, tags: { title: 'Song 0', artist: ['Ada'], rating: 5, album: 'Album of Song 0' } };
  // Is another song by now, so the answer does not fit it and it is not even marked as searched.
  tracks[1] = { id: 1, tags: { title: 'Another song', artist: ['Ada'], rating: 5 } };
  void store().startSearch(before);
  await until(() => store().searchStatus === 'complete');
  expect([...stored]).toEqual([
    [0, undefined],
    [2, expect.objectContaining({ trackId: 2 })],
  ]);
});

test('leaves alone what the user has had searched meanwhile, and has dealt with', async () => {
  // Song 11 falls into the second request, which leaves time to search and reject it on its own
  // first.
  library(12);
  void store().startSearch(inputs());
  const [song] = inputs().slice(11);
  // A single search does not wait for the pause between requests, so it can be awaited without
  // moving the clock.
  if (song) await store().searchSingleTrack(song);
  expect(store().suggestions.has(11)).toBe(true);
  store().rejectSuggestion(11, 'album');
  await until(() => store().searchStatus === 'complete');
  // Sorted as text, which puts 10 before 2. Only 11 is missing: the later answer must not bring it
  // back.
  expect([...store().suggestions.keys()].sort()).toEqual([0, 1, 10, 2, 3, 4, 5, 6, 7, 8, 9]);
});

test('applies the fields that need no review, and keeps for review what could not be written', async () => {
  library(3);
  useAutoApplySettingsStore.setState({ autoApplyFields: ['album'] });
  // Track 0 is written, track 1 fails, and track 2 reports success although its volume is offline.
  apply = (trackId) => ({ trackId, success: trackId !== 1, volumeOffline: trackId === 2 });
  const applied = vi.fn();
  const stopListening = onTagsApplied(applied);
  void store().startSearch(inputs());
  await until(() => store().searchStatus === 'complete');
  stopListening();
  // beforeEach does not reset this store, so the test has to.
  useAutoApplySettingsStore.setState({ autoApplyFields: [] });
  // One call for the whole chunk, listing only the track that was really written.
  expect(applied.mock.calls).toEqual([[[{ trackId: 0, tags: { album: 'Album of Song 0' } }]]]);
  expect([...store().suggestions.keys()]).toEqual([1, 2]);
  expect(stored.get(0)).toBeUndefined();
});
