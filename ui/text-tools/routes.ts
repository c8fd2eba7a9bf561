/*
 * Lists the addresses of the text tools with their pages, each imported inside a function so that
 * its code is not loaded along with this list, and names find-replace as the target of the bare
 * address.
 */
import type { RouteObject } from 'react-router';
import { leadOn, ownHeader, page } from '../kit/page/page-route';

export const textToolRoutes: RouteObject[] = [
  leadOn('music/text-tools', '/music/text-tools/find-replace'),
  page('music/text-tools/find-replace', 'find-replace', ownHeader(), () => import('./find-replace-page')),
  page('music/text-tools/change-case', 'change-case', ownHeader(), () => import('./change-case-page')),
  page(
    'music/text-tools/convert-characters',
    'convert-characters',
    ownHeader(),
    () => import('./convert-characters-page'),
  ),
  page('music/text-tools/strip-urls', 'strip-urls', ownHeader(), () => import('./strip-urls-page')),
];
