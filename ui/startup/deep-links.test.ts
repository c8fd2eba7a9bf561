/*
 * Checks which links lead to a shared playlist and that unusable input gives undefined and not an
 * exception.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { deepLinkTarget } from './deep-links';

// Refused links warn on the console, which would clutter the test output.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks());

// An encoded slash must stay encoded, or one slug would become two. The escape that breaks off
// halfway makes decoding throw.
test.each([
  ['playlist/some-dj/summer%20mix', '/shared-playlist/some-dj/summer%20mix'],
  ['playlist//some-dj//summer-mix/', '/shared-playlist/some-dj/summer-mix'],
  ['playlist/a%2Fb/c', '/shared-playlist/a%2Fb/c'],
  ['playlist/some-dj', undefined],
  ['playlist/some-dj/%E0%A4%A', undefined],
  ['playlists/some-dj/summer-mix', undefined],
])('%s opens %s', (path, target) => {
  expect(deepLinkTarget({ path, params: {} })).toBe(target);
});

test('anything that is no link opens nothing', () => {
  for (const link of [undefined, null, 'playlist/a/b', {}, { path: 7 }]) expect(deepLinkTarget(link)).toBeUndefined();
});
