import type { RouteObject } from 'react-router';
import { crumb, ownHeader, page } from '../kit/page/page-route';

/** As long as the name of the event is not known. */
const EVENT = ownHeader(crumb('brivora-events', '/brivora-events'), crumb('event-detail', '/brivora-events/event'));

export const eventRoutes: RouteObject[] = [
  page('brivora-events', 'brivora-events', ownHeader(), () => import('./connection/brivora-events-page')),
  page('brivora-events/:eventId', 'event-detail', EVENT, () => import('./detail/brivora-event-detail-page')),
];
