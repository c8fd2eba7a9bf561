/*
 * Plays the main process with an array in memory and checks how the suggestions store loads from
 * it. Settings and store last for the whole file, so the second test starts with the version that
 * the first one wrote and skips the clean-up.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { TagSuggestion } from '../../common/tags';

const settings = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => settings.get(key) ?? null,
  setItem: (key: string, value: string) => void settings.set(key, value),
});
vi.doMock('./search/suggestion-search', () => ({ suggestionSearch: () => ({}) }));
const { useMetadataSuggestionsStore } = await import('./suggestions-store');
const store = useMetadataSuggestionsStore.getState;

const album = { current: '', suggested: 'Waves', confidence: 90, source: 'discogs' };
const found = (trackId: number) => ({ trackId, fields: { album }, searchedAt: '', source: 'discogs' });

let stored: TagSuggestion[];
/** Happens while the main process is being asked. */
let meanwhile: () => void;

beforeEach(() => {
  stored = [1, 2, 3].map(found);
  meanwhile = () => {};
  // The answer is copied before meanwhile runs, so a change made there is missing from it, as in a
  // late reply.
  const invoke = async (channel: string, trackId: number) => {
    if (channel === 'metadata-search-state:clear') stored = [];
    if (channel === 'metadata-search-state:remove-fields') stored = stored.filter((one) => one.trackId !== trackId);
    const answer = channel === 'metadata-search-state:get-all' ? [...stored] : { success: true };
    meanwhile();
    return answer;
  };
  vi.stubGlobal('RendererBridge', { ipc: { invoke } });
});

test('suggestions of an earlier kind are removed once', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  await store().loadSuggestions();
  expect(store().suggestions.size).toBe(0);
  // The version is in the settings by now, so the next load does not clear again.
  stored = [found(1)];
  await store().reloadSuggestions();
  expect(store().suggestions.size).toBe(1);
});

test('a failed load is no empty list, and what happens during one is not undone by it', async () => {
  meanwhile = () => {
    throw new Error('disk I/O error');
  };
  await expect(store().reloadSuggestions()).rejects.toThrow('disk I/O error');
  expect(store().areSuggestionsLoaded).toBe(false);
  meanwhile = () => {
    // rejectSuggestion calls invoke as well, so without this reset meanwhile would set itself off
    // endlessly.
    meanwhile = () => {};
    store().rejectSuggestion(2, 'album');
  };
  await store().loadSuggestions();
  // The first answer still holds 2, but rejecting it replaced the map, so load asks again and gets
  // 1 and 3.
  expect([...store().suggestions.keys()]).toEqual([1, 3]);
});
