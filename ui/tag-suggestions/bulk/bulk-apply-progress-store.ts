/*
 * Writes one field of many tracks through the main process and holds the progress in a store,
 * where views can follow it. applyBulk resets the counters and lets progress events update them
 * while the request runs. Afterwards it accepts the suggestions of those tracks that got their
 * value and announces their new tags.
 */
import { create } from 'zustand';
import type { ApplyResult, BulkApplyProgress } from '../../../common/tags';
import { askMain } from '../../kit/ask-main';
import { onMainEvent } from '../../kit/main-events';
import { throttleLatest } from '../../kit/throttle';
import { useMetadataQueueStore } from '../../tags/metadata-queue-store';
import { isApplied, tellTagsApplied } from '../applied-tags';
import { type SuggestedField, type SuggestedValue, tagsWith } from '../suggested-field';
import { useMetadataSuggestionsStore } from '../suggestions-store';

const PROGRESS_SPAN_MS = 80;

interface ChosenValue {
  trackId: number;
  value: SuggestedValue;
}

interface BulkApplyState extends BulkApplyProgress {
  isRunning: boolean;
  field: SuggestedField | undefined;
  /** Gives each track its value. Answers in the same order; where that fails, the suggestion stays open. */
  applyBulk(field: SuggestedField, chosen: readonly ChosenValue[]): Promise<ApplyResult[]>;
}

/** One field of many tracks on its way into the library. It goes on when its dialog is gone. */
export const useBulkApplyProgressStore = create<BulkApplyState>((set) => ({
  isRunning: false,
  field: undefined,
  completed: 0,
  total: 0,
  successCount: 0,
  failedCount: 0,

  applyBulk: async (field, chosen) => {
    set({ isRunning: true, field, completed: 0, total: chosen.length, successCount: 0, failedCount: 0 });
    const throttle = throttleLatest(PROGRESS_SPAN_MS);
    const stopListening = onMainEvent('metadata-search:bulk-progress', (progress) => throttle.run(() => set(progress)));
    useMetadataQueueStore.getState().setManualWriteActive();
    try {
      // The same pairs are needed in two shapes: tellTagsApplied takes them with tags, the request
      // with metadata.
      const tags = chosen.map(({ trackId, value }) => ({ trackId, tags: tagsWith(field, value) }));
      const items = tags.map(({ trackId, tags: metadata }) => ({ trackId, metadata }));
      const results = await askMain('metadata-search:apply-bulk', items);
      // Results belong to tracks by position. A missing result counts as not applied, and so does
      // a track whose volume is offline.
      const applied = tags.filter((_one, place) => results[place] && isApplied(results[place]));
      const trackIds = applied.map(({ trackId }) => trackId);
      useMetadataSuggestionsStore.getState().acceptSuggestions(trackIds, field);
      tellTagsApplied(applied);
      return results;
    } finally {
      // Runs after a failure too. The error still reaches the caller, and the counters keep their
      // last values until the next run resets them.
      stopListening();
      throttle.cancel();
      set({ isRunning: false });
    }
  },
}));
