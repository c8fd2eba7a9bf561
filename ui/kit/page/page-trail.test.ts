/*
 * Checks pageTrail without a router: each test hands it a list of matches, outermost first, and
 * compares the resulting trail written as one line.
 */
import { expect, test } from 'vitest';
import { pageTrail } from './page-trail';
import type { PageMatch } from './route-handle';

/**
 * Begins every list because pageTrail drops the first level; without it the topmost titled page
 * would be missing from the trail.
 */
const root: PageMatch = { pathname: '/' };

/** The trail as a reader sees it: the current page in brackets. */
const shown = (matches: PageMatch[], ...ownTrail: Parameters<typeof pageTrail>[1][]) =>
  pageTrail(matches, ...ownTrail)
    .crumbs.map(({ titleKey, title, isCurrent }) => (isCurrent ? `[${titleKey ?? title}]` : (titleKey ?? title)))
    .join(' › ');

const settings: PageMatch = { pathname: '/settings', handle: { titleKey: 'account-settings' } };
const profile: PageMatch = { pathname: '/settings/profile', handle: { titleKey: 'edit-profile' } };
const agents: PageMatch = { pathname: '/ai-agents', handle: { titleKey: 'ai-agent' } };

test('leads over the titled pages above', () => {
  expect(shown([root, settings, profile])).toBe('account-settings › [edit-profile]');
});

test('an index page without a title goes by its parent, any other page without one has none', () => {
  // The parent's path plus a slash is what marks an index page.
  const index = [root, agents, { pathname: '/ai-agents/' }];
  expect([shown(index), pageTrail(index).page.titleKey]).toEqual(['[ai-agent]', 'ai-agent']);
  // Not the parent's path plus a slash, so the level stays, and no crumb is in brackets.
  const untitled = [root, agents, { pathname: '/ai-agents/new' }];
  expect([shown(untitled), pageTrail(untitled).page]).toEqual(['ai-agent', {}]);
});

test('what a loader tells counts more than the route, and the screen more than both', () => {
  const playlist = { pathname: '/p/x', handle: { titleKey: 'playlists' as const }, loaderData: { title: 'Friday' } };
  // The loader data replaces the handle entirely; a leftover titleKey would show as "playlists"
  // here.
  expect(shown([root, playlist])).toBe('[Friday]');
  expect(
    shown(
      [root, playlist],
      [
        { title: 'One', path: '/1' },
        { title: 'Two', path: '/2' },
      ],
    ),
  ).toBe('One › [Two]');
});
