import type { RouteObject } from 'react-router';
import { crumb, leadOn, ownHeader, page } from './kit/page/page-route';
import { PlainPage } from './kit/page/plain-page';
import type { RouteHandle } from './kit/page/route-handle';
import type { MessageKey } from './locales/locale';

/** A page that goes by the title of the one above it. */
const untitledPage = (path: string): RouteObject => ({ path, Component: PlainPage });

const CURATED_PLAYLISTS = ownHeader(
  crumb('playlists', '/playlists'),
  crumb('curated-playlists', '/playlists/curated-playlists'),
);

const importPage = (id: MessageKey): RouteObject => ({
  path: id,
  handle: { titleKey: id } satisfies RouteHandle,
  children: [untitledPage(''), untitledPage(':playlist')],
});

/**
 * The pages that have no screen yet. The feature that brings one takes its lines from here into its own routes. As soon
 * as `discover` has its own, users begin there after each update: see `startPage`.
 */
export const plainRoutes: RouteObject[] = [
  page('discover', 'discover', ownHeader()),
  {
    path: 'playlists',
    handle: { titleKey: 'playlists' } satisfies RouteHandle,
    children: [
      leadOn('', '/playlists/curated-playlists'),
      page('my-playlists', 'my-playlists'),
      page('curated-playlists', 'curated-playlists', CURATED_PLAYLISTS),
      page('curated-playlists/:playlistId', 'curated-playlists', CURATED_PLAYLISTS),
      importPage('import-spotify'),
      importPage('import-apple'),
      importPage('import-tidal'),
      importPage('import-file'),
      importPage('import-text'),
    ],
  },
  page('brivora-events', 'brivora-events', ownHeader()),
  page('brivora-events/:eventId', 'event-detail', ownHeader()),
  {
    path: 'ai-agents',
    handle: { titleKey: 'ai-agent' } satisfies RouteHandle,
    children: [untitledPage(''), untitledPage('new'), untitledPage(':playlistId')],
  },
  page('test/track-matcher', 'Track Matcher Test'),
  page('changelog', 'changelog', ownHeader()),
  page('support', 'support', ownHeader()),
  page('shared-playlist/:userSlug/:playlistSlug', 'playlists', ownHeader()),
];
