/*
 * Checks that subpages and breadcrumb trails make an entry current, and that a merely shared
 * prefix does not.
 */
import { expect, test } from 'vitest';
import { isCurrentEntry } from './current-entry';

test.each([
  ['/music/set-history', '/music/set-history/venues', true],
  ['/music/set-history', '/music/set-history-export', false],
  ['/music/my-music', '/music/deleted-files', true],
  ['/music/duplicates', '/music/deleted-files', false],
])('%s on %s', (url, pathname, isCurrent) => {
  // Only the deleted-files page gets a trail, and it leads through '/music/my-music'.
  const handles = pathname === '/music/deleted-files' ? [{ breadcrumbs: [{ path: '/music/my-music' }] }] : [undefined];
  expect(isCurrentEntry(url, { pathname, handles })).toBe(isCurrent);
});
