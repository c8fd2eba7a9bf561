import { onMainEvent } from '../../kit/main-events';
import { joinSubscriptions } from '../../kit/subscriptions';
import { queryClient } from '../../services/query-client';
import type { TrackMatch, UniversalPlaylistTrack } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { findTrack } from '../store/track-list';
import { type RememberedChoices, readChoices, type SongAnswer, searchSong, toMatches } from './song-search';

export interface MatchingState {
  isMatching: boolean;
  /** Songs whose search has ended, and all songs of the playlist. */
  completed: number;
  total: number;
  /** Why nothing is searched. */
  failure?: unknown;
  /** Why the library could not be searched for some songs. */
  songFailure?: unknown;
}

/** The main process answers them one after the other: more would only keep its other callers waiting. */
const ASKED_AT_ONCE = 2;
/** Each change draws the table and counts anew, so the answers of this time come in together; of more in a long list. */
const TAKE_IN_MS = 50;
const TAKE_IN_MS_A_SONG = 0.01;
const PAUSES_MS = [500, 2000];

/** Looks for the songs of the open playlist in the library, while it grows and while drives come and go. */
export class PlaylistMatching {
  /** Songs that need no search any more, also those whose search has failed. */
  readonly #searched = new Set<string>();
  #answers = new Map<string, SongAnswer>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isRunning = false;
  #isStopped = false;
  #failure: unknown;
  #songFailure: unknown;
  #stopListening: (() => void) | undefined;

  constructor(
    private readonly playlistId: string,
    private readonly report: (state: MatchingState) => void,
  ) {}

  start(): void {
    if (isStillKnown(this.playlistId)) {
      for (const { id, matchData } of this.#tracks()) if (matchData?.isSearched) this.#searched.add(id);
    }
    this.#stopListening = joinSubscriptions([
      usePlaylistStore.subscribe(() => {
        this.#forgetRemoved();
        this.#run();
      }),
      // A stick without music changes nothing.
      onMainEvent('volume:status-changed', ({ affectedFolderCount }) => affectedFolderCount > 0 && this.retry()),
      // Files are new, or elsewhere.
      onMainEvent('library:scanProgress', ({ phase }) => phase === 'complete' && this.retry()),
    ]);
    this.#run();
  }

  /** Searches for every song again. What is selected stays so. */
  retry(): void {
    this.#searched.clear();
    this.#failure = undefined;
    this.#songFailure = undefined;
    this.#run();
  }

  /** Answers that are still on their way change nothing any more. */
  stop(): void {
    this.#isStopped = true;
    clearTimeout(this.#timer);
    this.#stopListening?.();
  }

  #run(): void {
    if (this.#isRunning || this.#isStopped || this.#failure || this.#waiting().length === 0) return;
    this.#isRunning = true;
    this.#searchWaiting()
      .catch((error) => {
        console.error('The playlist could not be matched:', error);
        this.#failure = error;
      })
      .finally(() => {
        this.#isRunning = false;
        this.#tell();
      });
  }

  async #searchWaiting(): Promise<void> {
    let waiting = this.#waiting();
    while (waiting.length > 0 && !this.#isStopped) {
      this.#tell();
      const choices = await this.#readChoices(waiting.map(({ id }) => id));
      const queue = waiting.values();
      const searchNext = async () => {
        for (const { id } of queue) await this.#search(id, choices);
      };
      await Promise.all(Array.from({ length: ASKED_AT_ONCE }, searchNext));
      this.#takeIn();
      waiting = this.#waiting();
    }
  }

  async #search(trackId: string, choices: RememberedChoices): Promise<void> {
    const track = findTrack(this.#tracks(), trackId);
    if (!track || this.#isStopped) return;
    // Before the answer: a drive that comes meanwhile asks for another search.
    this.#searched.add(trackId);
    try {
      const answer = await searchSong(track, choices.get(trackId));
      this.#answers.set(trackId, answer);
    } catch (error) {
      console.error(`The library could not be searched for "${track.name}":`, error);
      this.#songFailure = error;
    }
    const pause = Math.max(TAKE_IN_MS, TAKE_IN_MS_A_SONG * this.#tracks().length);
    this.#timer ??= setTimeout(() => this.#takeIn(), pause);
  }

  #takeIn(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (this.#isStopped) return;
    const lists = new Map<string, TrackMatch[]>();
    for (const [id, answer] of this.#answers) {
      const track = findTrack(this.#tracks(), id);
      if (track) lists.set(id, toMatches(track, answer));
    }
    this.#answers = new Map();
    usePlaylistStore.getState().setTrackMatches(lists);
    this.#tell();
  }

  async #readChoices(trackIds: string[]): Promise<RememberedChoices> {
    for (const pause of PAUSES_MS) {
      try {
        return await readChoices(trackIds);
      } catch (error) {
        console.warn('The chosen files could not be read, trying again:', error);
        await new Promise((resolve) => setTimeout(resolve, pause));
      }
    }
    return readChoices(trackIds);
  }

  /** A song that comes back has lost its files. */
  #forgetRemoved(): void {
    const tracks = this.#tracks();
    for (const id of this.#searched) if (!findTrack(tracks, id)) this.#searched.delete(id);
  }

  #tell(): void {
    if (this.#isStopped) return;
    const total = this.#tracks().length;
    const completed = total - this.#waiting().length;
    const [failure, songFailure] = [this.#failure, this.#songFailure];
    this.report({ isMatching: this.#isRunning, completed, total, failure, songFailure });
  }

  #waiting(): UniversalPlaylistTrack[] {
    return this.#tracks().filter(({ id }) => !this.#searched.has(id));
  }

  #tracks(): UniversalPlaylistTrack[] {
    return usePlaylistStore.getState().getOrFindPlaylist(this.playlistId)?.tracks ?? [];
  }
}

/**
 * Whether a playlist that is opened again has the files that a search would find now. Like all answers about tracks, what
 * is noted here goes out of date with the library: songs were downloaded meanwhile, or a drive came.
 */
function isStillKnown(playlistId: string): boolean {
  const queryKey = ['tracks', 'found-for', playlistId];
  const isKnown = queryClient.getQueryState(queryKey)?.isInvalidated === false;
  queryClient.setQueryData(queryKey, []);
  return isKnown;
}
