/*
 * Builds the route tree for the playlist pages, from which the router picks a screen by its
 * address. The import pages share one shape: a child with an empty path for the import screen
 * itself, and a `:playlist` child that opens the detail page. Screens come in through dynamic
 * imports, so this table names them without loading them.
 */
import type { RouteObject } from 'react-router';
import { hasHostedCloud } from '../config/build-settings';
import { withPageLoader } from '../kit/answers/page-loader';
import { crumb, leadOn, ownHeader, page, type Screen } from '../kit/page/page-route';
import type { RouteHandle } from '../kit/page/route-handle';
import type { MessageKey } from '../locales/locale';
import type { StreamingSource } from './sources';

const CURATED_PLAYLISTS = ownHeader(
  crumb('playlists', '/playlists'),
  crumb('curated-playlists', '/playlists/curated-playlists'),
);

/**
 * The loader and the component of the detail route both go through this function, so they get the
 * same module.
 */
const loadDetailPage = () => import('./detail/playlist-detail-page');
const PlaylistDetailPage = withPageLoader(loadDetailPage);

/** A place where playlists are imported from, with the page on which each of them opens. */
const importPage = (id: MessageKey, screen: Screen): RouteObject => ({
  path: id,
  handle: { titleKey: id } satisfies RouteHandle,
  children: [
    // It goes by the title of the page above it.
    { path: '', Component: withPageLoader(screen) },
    {
      path: ':playlist',
      loader: async (request) => (await loadDetailPage()).playlistLoader(request),
      Component: PlaylistDetailPage,
    },
  ],
});

/**
 * Calling it with a service loads nothing yet. The inner function imports the page when it is
 * called, and wraps the component made for that service as `default`, the shape that a lazily
 * imported page module has.
 */
const importFrom =
  (service: StreamingSource['id']): Screen =>
  async () => ({ default: (await import('./streaming/import-page')).importPageOf(service) });

/**
 * Child paths are relative to their parent: `import-tidal` with `:playlist` matches
 * `/playlists/import-tidal/42`.
 */
export const playlistRoutes: RouteObject[] = [
  {
    path: 'playlists',
    handle: { titleKey: 'playlists' } satisfies RouteHandle,
    children: [
      leadOn('', '/playlists/curated-playlists'),
      page('my-playlists', 'my-playlists'),
      page(
        'curated-playlists',
        'curated-playlists',
        CURATED_PLAYLISTS,
        () => import('./curated/curated-playlists-page'),
      ),
      // Without a cloud there is only the page above, which says so.
      hasHostedCloud
        ? page(
            'curated-playlists/:playlistId',
            'curated-playlists',
            CURATED_PLAYLISTS,
            () => import('./curated/curated-playlist-page'),
          )
        : leadOn('curated-playlists/:playlistId', '/playlists/curated-playlists'),
      importPage('import-spotify', importFrom('spotify')),
      importPage('import-apple', importFrom('apple_music')),
      importPage('import-tidal', importFrom('tidal')),
      importPage('import-file', () => import('./import/import-file-page')),
      importPage('import-text', () => import('./import/import-text-page')),
    ],
  },
  page('test/track-matcher', 'Track Matcher Test', {}, () => import('./track-matcher-test-page')),
  page(
    'shared-playlist/:userSlug/:playlistSlug',
    'playlists',
    ownHeader(),
    () => import('./shared-page/shared-playlist-page'),
  ),
];
