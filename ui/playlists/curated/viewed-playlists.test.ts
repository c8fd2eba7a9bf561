/*
 * Tests the memory of opened playlists against a map that takes the place of `localStorage`,
 * including a full, a damaged and a missing store.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { addViewed, readViewed } from './viewed-playlists';

const KEY = 'viewedCuratedPlaylists';
const stored = new Map<string, string>();
beforeEach(() => {
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
});

test('remembers the last thousand', () => {
  const ids = Array.from({ length: 1000 }, (_, number) => `list-${number}`);
  // The 7 and the empty id are dropped on reading. "new" makes 1001, so the oldest, "list-0",
  // falls out.
  stored.set(KEY, JSON.stringify([...ids, 7, '']));
  expect(addViewed('new')).toEqual([...ids.slice(1), 'new']);
  expect(readViewed()).toHaveLength(1000);
});

test('a damaged or locked memory keeps no playlist shut', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  stored.set(KEY, '["a"');
  expect([readViewed(), stored.has(KEY)]).toEqual([[], false]);
  // Reading and writing now both throw, so `addViewed` builds on the list it was given.
  vi.stubGlobal('localStorage', undefined);
  expect([readViewed(), addViewed('b', ['a'])]).toEqual([[], ['a', 'b']]);
});
