import { createElement } from 'react';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { FailureText } from '../../locales/failure-text';
import { AuthenticationFailedError } from '../../services/api';
import { useMetadataSuggestionsStore } from '../suggestions-store';
import type { SuggestionSearchInput } from './metadata-search';
import { findTracksToSearch } from './tracks-to-search';

const CHECK_INTERVAL_MS = 60_000;
/** Tracks that the cloud could not answer for are asked about again after this time. */
const REPEAT_AFTER_MS = 300_000;
/** The first search waits for so many fingerprints: it finds more with them. */
const FIRST_FINGERPRINTS = 10;

/** Searches for better tags by itself, as long as there are tracks that nobody has searched for. */
export class AutomaticSearch {
  #timer: ReturnType<typeof setInterval> | undefined;
  #isLooking = false;
  #lastPendingCount = 0;
  #lastStart = 0;
  /** How many tracks at the head of the queue were asked about in vain. They let the others go first. */
  #passedOver = 0;

  start(): void {
    this.#timer = setInterval(() => void this.look(), CHECK_INTERVAL_MS);
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
    useMetadataSuggestionsStore.getState().cancelSearch();
  }

  /** Begins a search when there is something new to search for, or anything at all when it is time to try again. */
  async look(isTime = false): Promise<void> {
    const { loadSuggestions } = useMetadataSuggestionsStore.getState();
    if (this.#isLooking || !this.#canSearch()) return;
    this.#isLooking = true;
    try {
      await loadSuggestions();
      const pending = await askMain('metadata-search-state:count-pending');
      const isDue = isTime || pending !== this.#lastPendingCount || Date.now() - this.#lastStart >= REPEAT_AFTER_MS;
      if (!isDue || !this.#canSearch()) return;
      this.#lastPendingCount = pending;
      if (pending === 0) return;
      this.#lastStart = Date.now();
      void this.#search(pending);
    } catch (error) {
      console.error('[ScannerInitializer] Error triggering AI Search:', error);
    } finally {
      this.#isLooking = false;
    }
  }

  #canSearch(): boolean {
    const { searchStatus } = useMetadataSuggestionsStore.getState();
    return this.#timer !== undefined && (searchStatus === 'idle' || searchStatus === 'complete');
  }

  async #search(pending: number): Promise<void> {
    const tracks = this.#findTracks();
    try {
      await useMetadataSuggestionsStore.getState().startSearch(tracks);
      const asked = (await tracks).length;
      if (asked === 0) return;
      const left = await askMain('metadata-search-state:count-pending');
      const unanswered = Math.min(Math.max(asked - pending + left, 0), asked);
      this.#passedOver += unanswered;
      if (this.#passedOver >= left) this.#passedOver = 0;
      // There may be more.
      await this.look();
    } catch (error) {
      console.error('[ScannerInitializer] Error triggering AI Search:', error);
      this.#lastPendingCount = 0;
      if (!(error instanceof AuthenticationFailedError)) return;
      // Only a new sign-in helps, and with that everything starts anew.
      this.stop();
      showNotice(createElement(FailureText, { failure: error }), 'error');
    }
  }

  async #findTracks(): Promise<SuggestionSearchInput[]> {
    const tracks = await findTracksToSearch(this.#passedOver);
    const heard = tracks.filter(({ fingerprint }) => fingerprint).length;
    if (heard === 0 && (await areFingerprintsComing())) {
      console.log('[ScannerInitializer] No fingerprints yet, waiting for fingerprint generation to make progress...');
      this.#lastPendingCount = 0;
      return [];
    }
    console.log(`[ScannerInitializer] Starting AI Search for ${tracks.length} tracks (${heard} with fingerprints)`);
    return tracks;
  }
}

async function areFingerprintsComing(): Promise<boolean> {
  const { isGenerating, processedTracks } = await askMain('fingerprint:generate-status');
  return isGenerating && processedTracks < FIRST_FINGERPRINTS;
}
