import type { StateCreator } from 'zustand';
import { errorOf } from '../../../common/failures';
import type { TagSuggestion } from '../../../common/tags';
import { askMain } from '../../kit/ask-main';
import { AuthenticationFailedError, CloudError } from '../../services/api';
import { type AppliedTags, tellTagsApplied } from '../applied-tags';
import type { SearchedTags } from '../open-suggestions';
import type { MetadataSuggestionsStore } from '../suggestions-store';
import { autoApplySuggestion } from './auto-apply';
import { buildSuggestion } from './build-suggestion';
import { buildSearchRequest, type SuggestionSearchInput, searchMetadataBulk } from './metadata-search';
import { leaveCloudAlone, retryAfterMs, untilCloudIsReady } from './request-pace';
import { findTracksToSearch, searchInputFor } from './tracks-to-search';

const SEARCH_CHUNK_SIZE = 10;
const SEARCH_CHUNK_PAUSE_MS = 6500;

/** Tracks that still have to be loaded belong to the search already: who cancels it cancels that too. */
type SearchInputs = readonly SuggestionSearchInput[] | Promise<readonly SuggestionSearchInput[]>;

export interface SuggestionSearch {
  searchStatus: 'idle' | 'searching' | 'paused' | 'complete';
  /** In tracks. */
  searchProgress: { searched: number; total: number; found: number };
  searchErrors: string[];
  /** The tracks that the running or paused search has not come to. */
  pendingTracks: readonly SuggestionSearchInput[];

  /**
   * Searches for a few tracks at a time and resolves when all are done, or when it is stopped or paused. It goes on after
   * requests that fail, and rejects only when the cloud wants the user to sign in again.
   */
  startSearch(inputs: SearchInputs): Promise<void>;
  /** The tracks that are being asked about are still finished. */
  pauseSearch(): void;
  resumeSearch(): Promise<void>;
  /** Nothing that is still on its way is applied or stored. */
  cancelSearch(): void;
  /** Leaves everything that it finds for review. */
  searchSingleTrack(input: SuggestionSearchInput): Promise<TagSuggestion | undefined>;
  /** Forgets what was found and begins again. */
  refreshAllSuggestions(): Promise<void>;
}

const NO_SEARCH = {
  searchStatus: 'idle',
  searchProgress: { searched: 0, total: 0, found: 0 },
  pendingTracks: [],
} satisfies Partial<SuggestionSearch>;

export const suggestionSearch: StateCreator<MetadataSuggestionsStore, [], [], SuggestionSearch> = (set, get) => {
  /** Stops the search for many tracks and those for single ones. */
  let stopping = new AbortController();
  let running: Promise<void> | undefined;
  /** Tracks that the user has had searched since the search began. What they made of the suggestions holds. */
  const searchedSingly = new Set<number>();

  const run = (inputs?: SearchInputs) => {
    const { signal } = stopping;
    running = search(signal, inputs)
      .catch((error) => {
        if (signal.aborted) return;
        set(NO_SEARCH);
        throw error;
      })
      .finally(() => {
        if (!signal.aborted) running = undefined;
      });
    return running;
  };

  const search = async (signal: AbortSignal, inputs?: SearchInputs) => {
    const pendingTracks = await inputs;
    if (signal.aborted) return;
    if (pendingTracks) {
      const searchProgress = { searched: 0, total: pendingTracks.length, found: get().suggestions.size };
      set({ pendingTracks, searchProgress });
    }
    for (let chunk = nextChunk(); chunk.length > 0; chunk = nextChunk()) {
      await untilCloudIsReady(signal);
      if (signal.aborted || get().searchStatus === 'paused') return;
      try {
        await searchChunk(chunk, signal);
      } catch (error) {
        if (signal.aborted || error instanceof AuthenticationFailedError) throw error;
        noteFailure(error as Error);
      }
      if (signal.aborted) return;
      set(({ pendingTracks }) => ({ pendingTracks: pendingTracks.slice(chunk.length) }));
    }
    set({ searchStatus: 'complete' });
  };

  const nextChunk = () => get().pendingTracks.slice(0, SEARCH_CHUNK_SIZE);

  const searchChunk = async (chunk: readonly SuggestionSearchInput[], signal: AbortSignal) => {
    const { tracks } = await searchMetadataBulk(buildSearchRequest(chunk)).finally(() =>
      leaveCloudAlone(SEARCH_CHUNK_PAUSE_MS),
    );
    const searched = new Map<number, TagSuggestion | undefined>();
    const applied: AppliedTags[] = [];
    for (const [place, input] of chunk.entries()) {
      const entry = tracks[place];
      const current = entry && (await readAgain(input));
      if (!current || searchedSingly.has(input.trackId)) continue;
      if (signal.aborted) break;
      const found = buildSuggestion(current, entry);
      const left = found && (await autoApplySuggestion(found));
      searched.set(input.trackId, left?.suggestion);
      if (left?.applied) applied.push(left.applied);
    }
    tellTagsApplied(applied);
    await keep(searched, signal);
    if (signal.aborted) return;
    set(({ searchProgress: { searched, total }, suggestions }) => ({
      searchProgress: { searched: searched + chunk.length, total, found: suggestions.size },
    }));
  };

  /** The tracks of a failed request are searched for again another time. */
  const noteFailure = (error: Error) => {
    if (error instanceof CloudError) leaveCloudAlone(retryAfterMs(error.refusal));
    const { pendingTracks, searchProgress, searchErrors } = get();
    const chunk = Math.floor((searchProgress.total - pendingTracks.length) / SEARCH_CHUNK_SIZE) + 1;
    set({ searchErrors: [...searchErrors, `Chunk ${chunk}: ${error.message || 'Unknown error'}`] });
  };

  const keep = async (searched: SearchedTags, signal: AbortSignal) => {
    if (signal.aborted || searched.size === 0) return;
    await store(searched);
    if (!signal.aborted) get().addSearched(searched);
  };

  return {
    ...NO_SEARCH,
    searchErrors: [],

    startSearch: (inputs) => {
      if (running) get().cancelSearch();
      searchedSingly.clear();
      set({ ...NO_SEARCH, searchStatus: 'searching', searchErrors: [] });
      return run(inputs);
    },
    pauseSearch: () => {
      if (get().searchStatus === 'searching') set({ searchStatus: 'paused' });
    },
    resumeSearch: async () => {
      if (get().searchStatus !== 'paused') return;
      set({ searchStatus: 'searching' });
      // One that has not come to its pause simply goes on.
      await (running ?? run());
    },
    cancelSearch: () => {
      stopping.abort();
      stopping = new AbortController();
      running = undefined;
      set(NO_SEARCH);
    },

    searchSingleTrack: async (input) => {
      const { signal } = stopping;
      const [entry] = (await searchMetadataBulk(buildSearchRequest([input]))).tracks;
      const current = entry && (await readAgain(input));
      if (!current || signal.aborted) return undefined;
      const suggestion = buildSuggestion(current, entry);
      searchedSingly.add(input.trackId);
      await keep(new Map([[input.trackId, suggestion]]), signal);
      return suggestion;
    },

    refreshAllSuggestions: async () => {
      if (get().searchStatus === 'searching') return;
      await get().clearAllSuggestions();
      await get().startSearch(findTracksToSearch());
    },
  };
};

/** Tags may have been changed since the search began. With another title or artist it has asked about another song. */
async function readAgain(input: SuggestionSearchInput): Promise<SuggestionSearchInput | undefined> {
  const track = await askMain('track:getById', input.trackId);
  const current = track && searchInputFor(track);
  const isSameSong = current?.title === input.title && current.artist.join() === input.artist.join();
  return isSameSong ? current : undefined;
}

async function store(searched: SearchedTags): Promise<void> {
  const found = [...searched].flatMap(([trackId, suggestion]) => (suggestion ? [[trackId, suggestion] as const] : []));
  try {
    const answer = await askMain('metadata-search-state:mark-searched', {
      trackIds: [...searched.keys()],
      hasSuggestions: Object.fromEntries(found.map(([trackId]) => [trackId, true])),
      suggestions: Object.fromEntries(found),
    });
    if (!answer.success) throw errorOf(answer);
  } catch (error) {
    // It is found again another time.
    console.error('[MetadataSuggestionsStore] Error persisting search state:', error);
  }
}
