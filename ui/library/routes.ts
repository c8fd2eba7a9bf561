/*
 * Lists the library's screens under `music/`. Each page is given as a function around a dynamic
 * import, so its module is loaded only once that function is called.
 */
import type { RouteObject } from 'react-router';
import { crumb, leadOn, ownHeader, page } from '../kit/page/page-route';

export const libraryRoutes: RouteObject[] = [
  leadOn('music', '/music/my-music'),
  page('music/my-music', 'my-music', ownHeader(), () => import('./my-music/my-music-page')),
  page(
    'music/deleted-files',
    'deleted-tracks',
    ownHeader(crumb('my-music', '/music/my-music'), crumb('deleted-tracks', '/music/deleted-files')),
    () => import('./deleted-tracks/deleted-tracks-page'),
  ),
  page('music/manage-folders', 'manage-folders', ownHeader(), () => import('./manage-folders/manage-folders-page')),
];
