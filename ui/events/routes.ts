import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const eventRoutes: RouteObject[] = [
  page('brivora-events', 'brivora-events', ownHeader(), () => import('./connection/brivora-events-page')),
  page('brivora-events/:eventId', 'event-detail', ownHeader(), () => import('./detail/brivora-event-detail-page')),
];
