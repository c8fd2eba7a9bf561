/*
 * Folds a series of addresses through recordVisit, starting from an empty history, to check which
 * ones are kept.
 */
import { expect, test } from 'vitest';
import { recordVisit } from './navigation-history';

test('remembers the pages that were shown, not the addresses that only led to them', () => {
  const path = ['/', '/home', '/music', '/music/my-music', '/music/my-music', '/home', '/playlists/'];
  expect(path.reduce(recordVisit, [])).toEqual(['/home', '/music/my-music', '/home']);
});
