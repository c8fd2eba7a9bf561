import type { RouteObject } from 'react-router';
import { ownHeader, page } from './kit/page/page-route';

/**
 * The pages that have no screen yet. The feature that brings one takes its lines from here into its own routes. As soon
 * as `discover` has its own, users begin there after each update: see `startPage`.
 */
export const plainRoutes: RouteObject[] = [
  page('discover', 'discover', ownHeader()),
  page('brivora-events', 'brivora-events', ownHeader()),
  page('brivora-events/:eventId', 'event-detail', ownHeader()),
  page('changelog', 'changelog', ownHeader()),
  page('support', 'support', ownHeader()),
];
