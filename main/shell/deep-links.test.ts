/*
 * Checks how links are parsed, delivered, held back and found among arguments, using a test shell
 * whose windows record what they are sent.
 */
import { beforeEach, expect, test } from 'vitest';
import { installTestShell } from '../../platform/testing';
import { findDeepLink, handleDeepLink, setCanFollowLinks } from './deep-links';

/**
 * No window is registered, so links reach this one as the largest open.
 */
const openWindow = async () => {
  const shell = installTestShell();
  await shell.windows.create({ width: 1200, height: 800 });
  return shell.openWindows[0];
};

// The flag lives in the module and would carry over between tests.
beforeEach(() => setCanFollowLinks(false));

test('a link opens in the window, which comes forward', async () => {
  const window = await openWindow();
  await window?.minimize();
  setCanFollowLinks(true);
  handleDeepLink('harbenlow://playlist/some-dj/summer-mix?from=mail');
  // Coming forward runs in the background, so the test has to wait for it.
  await expect.poll(() => window?.isFocused).toBe(true);
  expect(window?.isMinimized).toBe(false);
  expect(window?.payloads('deep-link:received')).toEqual([
    { path: 'playlist/some-dj/summer-mix', params: { from: 'mail' } },
  ]);
});

test('the latest link waits for screens that can follow it, also after a reload', async () => {
  handleDeepLink('harbenlow://playlist/dj/first');
  handleDeepLink('harbenlow://playlist/dj/second');
  const window = await openWindow();
  setCanFollowLinks(true);
  setCanFollowLinks(false);
  handleDeepLink('harbenlow://playlist/dj/third');
  // The second link replaced the first; the third came after the screens had gone and waits.
  expect(window?.payloads('deep-link:received')).toEqual([{ path: 'playlist/dj/second', params: {} }]);
  setCanFollowLinks(true);
  setCanFollowLinks(true);
  // The repeated call sends nothing, because a followed link no longer waits.
  expect(window?.payloads('deep-link:received')).toHaveLength(2);
});

test.each(['https://playlist/dj/mix', 'harbenlow://playlist', 'harbenlow://%'])('%s is dropped', async (url) => {
  const window = await openWindow();
  setCanFollowLinks(true);
  handleDeepLink(url);
  // Covers all channels, not just the one for links.
  expect(window?.sent).toEqual([]);
});

test('a link is found in a command line', () => {
  expect(findDeepLink(['node', 'entry.js', '--flag', 'harbenlow://playlist/dj/mix'])).toBe(
    'harbenlow://playlist/dj/mix',
  );
  expect(findDeepLink(['node', 'entry.js'])).toBeUndefined();
});
