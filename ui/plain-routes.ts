import type { RouteObject } from 'react-router';
import { ownHeader, page } from './kit/page/page-route';
import { PlainPage } from './kit/page/plain-page';
import type { RouteHandle } from './kit/page/route-handle';

/** A page that goes by the title of the one above it. */
const untitledPage = (path: string): RouteObject => ({ path, Component: PlainPage });

/**
 * The pages that have no screen yet. The feature that brings one takes its lines from here into its own routes. As soon
 * as `discover` has its own, users begin there after each update: see `startPage`.
 */
export const plainRoutes: RouteObject[] = [
  page('discover', 'discover', ownHeader()),
  page('brivora-events', 'brivora-events', ownHeader()),
  page('brivora-events/:eventId', 'event-detail', ownHeader()),
  {
    path: 'ai-agents',
    handle: { titleKey: 'ai-agent' } satisfies RouteHandle,
    children: [untitledPage(''), untitledPage('new'), untitledPage(':playlistId')],
  },
  page('changelog', 'changelog', ownHeader()),
  page('support', 'support', ownHeader()),
];
