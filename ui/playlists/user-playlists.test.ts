/*
 * Takes one playlist through its whole life in the cloud: import, rename, share, a public read and
 * the end of sharing, each step using the id or address that an earlier one returned. The calls go
 * over HTTP to a StandInCloud, so the checks see the request bodies and tokens as they arrive. A
 * second test pins down which page sources may be shared, and as what.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { userPlaylistRoutes } from '../../tests/cloud/user-playlists';
import { StandInCloud } from '../../tests/stand-in-cloud';
import { song } from './testing';

const cloud = await StandInCloud.start([userPlaylistRoutes()]);
afterAll(() => cloud.stop());
// vi.doMock is not hoisted, so it can use the cloud's address, which exists only once the cloud
// has started. It acts only on later imports, which is why the tested module is imported
// dynamically below.
vi.doMock('../config/build-settings', () => ({ API_URL: cloud.url, hasHostedCloud: true }));
vi.doMock('../accounts/accounts', () => ({ accounts: { idToken: async () => 'somebody' } }));
const api = await import('./user-playlists');

const CATALOGUE_ID = '0A1b2c3d-0000-1111-2222-333344445555';
/**
 * Holds one case of each thing the upload drops: a blank artist, a null key, empty genres, a
 * service without a link name and one without an address. The second song's id has 22 characters,
 * so it gets no trackId.
 */
const playlist = {
  id: 'service-1',
  name: 'Warm-up',
  thumbnail: '',
  tracks: [
    {
      ...song('Mira Oto - Rain', CATALOGUE_ID),
      artists: ['Mira Oto', ' ', 'Ada'].map((name, id) => ({ id: String(id), name })),
      bpm: 120,
      key: null,
      genres: [],
      sources: [
        { service: 'apple_music', external_url: 'https://a.example' },
        { service: 'another', external_url: 'https://b.example' },
        { service: 'tidal' },
      ],
    },
    song('Harbour', '6rqhFgbbKwnb9MLmUQDhG6'),
  ],
};

it('publishes a playlist once, however often it is opened', async () => {
  const { id } = await api.importUserPlaylist(api.toUpload(playlist, 'apple', 'cover.jpg'));
  expect(cloud.requests[0]?.body).toEqual({
    title: 'Warm-up',
    sourceType: 'apple',
    sourceRefId: 'service-1',
    sourceTitle: 'Warm-up',
    coverImageUrl: 'cover.jpg',
    tracksData: [
      {
        position: 1,
        title: 'Rain',
        artists: ['Mira Oto', 'Ada'],
        bpm: 120,
        trackId: CATALOGUE_ID,
        links: { appleMusic: 'https://a.example' },
      },
      { position: 2, title: 'Harbour', artists: [] },
    ],
  });
  await api.updateUserPlaylist(id, { title: 'Opening', description: null });
  const { publicUrl } = await api.shareUserPlaylist(id);
  // The upload still says "Warm-up". Getting "Opening" back proves that the existing record was
  // returned and the rename kept.
  expect((await api.importUserPlaylist(api.toUpload(playlist, 'apple'))).title).toBe('Opening');

  const [userSlug = '', playlistSlug = ''] = publicUrl?.split('/').slice(-2) ?? [];
  expect((await api.fetchSharedPlaylist(userSlug, playlistSlug)).tracksData).toHaveLength(2);
  expect(cloud.requests.at(-1)?.token).toBeUndefined();
  await api.unshareUserPlaylist(id);
  await expect(api.fetchSharedPlaylist(userSlug, playlistSlug)).rejects.toThrow(/^User playlists request failed \(404/);
});

it.each([
  ['spotify', 'spotify'],
  ['apple_music', 'apple'],
  ['universal', 'ai'],
  ['curated', undefined],
])('shares what came from %s as %s', (source, type) => {
  expect(api.toShareSourceType(source)).toBe(type);
});
