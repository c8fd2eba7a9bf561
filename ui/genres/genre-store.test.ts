/*
 * Checks how the store carries a batch of removals through refusals and exceptions, by recording
 * each call to a stubbed bridge.
 */
import { expect, test, vi } from 'vitest';

// Stubbed before the store is loaded, hence the awaited import: a static one would run first.
vi.stubGlobal('localStorage', { getItem: () => null });
const { useGenreStore } = await import('./genre-store');

test('a batch goes through all its genres whatever comes of each, looks at the library once, and tells the failure', async () => {
  const asked: string[] = [];
  // '1999' is refused in the answer, 'N/A' throws, and 'Misc' succeeds.
  const invoke = async (channel: string, genre?: string) => {
    asked.push([channel, genre].filter(Boolean).join(' '));
    if (genre === '1999') return { success: false, tracksUpdated: 0, error: 'locked' };
    if (genre === 'N/A') throw new Error('gone');
    return channel === 'genres:remove' ? { success: true, tracksUpdated: 2 } : [];
  };
  vi.stubGlobal('RendererBridge', { ipc: { invoke } });
  const analysis = ['genres:get-statistics', 'genres:get-variations', 'genres:get-invalid', 'genres:get-compounds'];
  const { removeGenres } = useGenreStore.getState();

  await expect(removeGenres(['1999', 'N/A', 'Misc'])).rejects.toThrow('locked');
  expect(asked).toEqual(['genres:remove 1999', 'genres:remove N/A', 'genres:remove Misc', ...analysis]);

  // Emptied in place, because invoke keeps writing to this array. This time nothing is changed, so
  // no analysis may follow.
  asked.length = 0;
  await expect(removeGenres(['N/A'])).rejects.toThrow('gone');
  expect(asked).toEqual(['genres:remove N/A']);
  expect(useGenreStore.getState()).toMatchObject({ isUpdating: false, isAnalyzing: false });
});
