/*
 * Runs the list request, the stored filters and the conversion to the common playlist form against
 * a local cloud that is started once for the whole file. The modules under test are loaded with
 * dynamic imports, because they must see the mocked address and account. Requests that the cloud
 * has received are read back to check the query that was sent.
 */
import { afterAll, describe, expect, it, test, vi } from 'vitest';
import { curatedPlaylistRoutes } from '../../../tests/cloud/curated-playlists';
import { StandInCloud } from '../../../tests/stand-in-cloud';
import type { CuratedPlaylistTrack } from './curated-playlist';

const track = (values: Partial<CuratedPlaylistTrack>): CuratedPlaylistTrack => ({ title: 'Harbour', ...values });
const playlist = (id: string, values: object = {}) => ({
  id,
  title: `List ${id}`,
  provider: 'tidal',
  tracksData: [track({ genre: 'House' })],
  ...values,
});

const cloud = await StandInCloud.start([
  curatedPlaylistRoutes([
    playlist('a', { bpmMin: 118, bpmMax: 124, coverImageData: { type: 'Buffer', data: [104, 105] } }),
    playlist('b', { bpmMin: 118, coverImageData: 'aGk=', tracksData: [track({ genre: 'Funk' })] }),
  ]),
]);
afterAll(() => cloud.stop());
// Unlike `vi.mock`, `doMock` is not moved to the top, so it can use the address of the running
// cloud. It works only on imports that come after it.
vi.doMock('../../config/build-settings', () => ({ API_URL: cloud.url }));
vi.doMock('../../accounts/accounts', () => ({ accounts: { idToken: async () => 'somebody' } }));
const { fetchCuratedPlaylists } = await import('./curated-cloud');
const { DEFAULT_FILTERS, normalizeCuratedFilters } = await import('./curated-filters');
const { curatedPlaylistToUniversal } = await import('./to-playlist');
const { curatedPlaylistSchema } = await import('./curated-playlist');

describe('the list', () => {
  it('asks for what the filters say', async () => {
    const bpmRange = { min: 90, max: 120 };
    const genres = ['House', 'Afro House'];
    await fetchCuratedPlaylists({ ...DEFAULT_FILTERS, searchTerm: 'sun set', bpmRange, genres }, { offset: 40 });
    // Each genre is a parameter of its own, and spaces are written as "+".
    expect(String(cloud.requests.at(-1)?.query)).toBe(
      'search=sun+set&bpmMin=90&bpmMax=120&sortBy=playlistUpdatedAt&limit=20&offset=40&genres=House&genres=Afro+House',
    );
  });

  it('reads pictures of either form, and a range only where it has both ends', async () => {
    const { items, isLast } = await fetchCuratedPlaylists(DEFAULT_FILTERS, { offset: 0 });
    // Bytes and ready-made text come out as the same text. List b has 118 as its lower end but no
    // upper one, so it gets no range.
    expect(items.map(({ coverImageData, bpmRange }) => [coverImageData, bpmRange])).toEqual([
      ['aGk=', { min: 118, max: 124 }],
      ['aGk=', undefined],
    ]);
    expect(isLast).toBe(true);
  });
});

test('filters that were kept by an earlier version hold names only', () => {
  const genres = [' House ', { value: '', label: 'Funk' }, { value: 'Disco', label: 'x' }, '', 7, null];
  // A value goes before a label, and an empty value gives way to it: "Disco" wins over "x", but
  // "Funk" is taken. Entries without a usable name are dropped, and a wrong range or search term
  // falls back to the default.
  const kept = { genres, providers: [{ label: 'Tidal' }, { value: 'tidal' }], bpmRange: { min: 'a' }, searchTerm: 3 };
  expect(normalizeCuratedFilters(kept)).toEqual({
    ...DEFAULT_FILTERS,
    genres: ['House', 'Funk', 'Disco'],
    providers: ['tidal'],
  });
  expect(normalizeCuratedFilters('damaged')).toEqual(DEFAULT_FILTERS);
});

describe('a curated playlist as all screens show it', () => {
  const convert = (...tracksData: CuratedPlaylistTrack[]) =>
    curatedPlaylistToUniversal(curatedPlaylistSchema.parse(playlist('x', { tracksData })));

  it('tells the entries of one song apart, with all that is known of each', () => {
    const {
      playlist: opened,
      trackMetadata,
      genres,
    } = convert(track({ label: 'First' }), track({ genres: ['Funk'], label: 'Second' }));
    const [first, second] = opened.tracks.map(({ id }) => id);
    // Both have the same title and no artist, hence the same song id; the suffix keeps them apart.
    expect(second).toBe(`${first}:2`);
    expect([first, second].map((id = '') => trackMetadata.get(id)?.label)).toEqual(['First', 'Second']);
    // The first entry names no genre, so it is absent from the map.
    expect([...genres]).toEqual([[second, 'Funk']]);
  });

  it('knows a song again that has another place now: chosen files are remembered by its id', () => {
    const idsOf = (...titles: string[]) =>
      convert(...titles.map((title, position) => track({ title, position }))).playlist.tracks.map(({ id }) => id);
    const [harbour, rain] = idsOf('Harbour', 'Rain');
    expect(idsOf('New', 'Harbour', 'Rain').slice(1)).toEqual([harbour, rain]);
  });
});
