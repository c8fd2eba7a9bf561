import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useReducer, useRef, useState } from 'react';
import type { SerializedTrack, TrackListOptions, VolumeInfo } from '../../../common/library';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { onMainEvent } from '../../kit/main-events';
import { useTableStore } from '../../kit/table/table-store';
import { useLibraryScanStore } from '../library-scan-store';
import { onTracksChanged } from '../tracks-changed';
import { oneAtATime } from './one-at-a-time';
import { TABLE_ID } from './table-id';
import { chooseTracks, EVERYTHING, type TrackChoice } from './track-filters';

/** So many tracks fill the window; they are there long before the whole of a big library. */
const FIRST_TRACKS = 200;
/**
 * Where the list outlives the screen for a while, so that it is there at once when the user comes back. Whoever changes
 * the library declares everything under "analytics" out of date, and this with it.
 */
const KEPT_TRACKS = ['analytics', 'my-music'];

interface Tracks {
  /** Absent until something has arrived. */
  all: SerializedTrack[] | undefined;
  /** False while only the first tracks of the library are there. */
  isWhole: boolean;
  /** What the choice leaves. A track that changes stays in view, even when it no longer belongs to the choice. */
  shown: SerializedTrack[];
  choice: TrackChoice;
  /** How often single tracks were changed in the window. */
  edits: number;
}

export type TracksChange =
  | { type: 'loaded'; tracks: SerializedTrack[]; isWhole: boolean }
  | { type: 'chosen'; choice: TrackChoice }
  | { type: 'changed'; track: SerializedTrack }
  | { type: 'removed'; trackId: number };

function changeTracks(state: Tracks, change: TracksChange): Tracks {
  const { all = [], shown, choice } = state;
  const inBoth = (edit: (tracks: SerializedTrack[]) => SerializedTrack[]) => {
    return { ...state, all: edit(all), shown: edit(shown), edits: state.edits + 1 };
  };
  switch (change.type) {
    case 'loaded': {
      const { tracks, isWhole } = change;
      if (state.isWhole && !isWhole) return state;
      return { ...state, all: tracks, isWhole, shown: chooseTracks(tracks, choice) };
    }
    case 'chosen':
      return { ...state, shown: chooseTracks(all, change.choice), choice: change.choice };
    case 'changed':
      return inBoth((tracks) => tracks.map((track) => (track.id === change.track.id ? change.track : track)));
    case 'removed':
      return inBoth((tracks) => tracks.filter(({ id }) => id !== change.trackId));
  }
}

/** The library's tracks, kept up to date while they are shown, and what the user has chosen of them. */
export function useTracks() {
  const queries = useQueryClient();
  const [tracks, change] = useReducer(changeTracks, undefined, () => {
    const state = queries.getQueryState<SerializedTrack[]>(KEPT_TRACKS);
    const kept = state?.isInvalidated ? undefined : state?.data;
    return { all: kept, isWhole: kept !== undefined, shown: kept ?? [], choice: EVERYTHING, edits: 0 };
  });
  const [volumes, setVolumes] = useState<VolumeInfo[]>([]);
  const [hasFailed, setFailed] = useState(false);
  const program = useDjPreferencesStore((state) => state.selectedDjApp);

  const reload = useRef<() => Promise<void>>(undefined);
  const latest = useRef(tracks);
  latest.current = tracks;
  useEffect(
    () => () => {
      if (latest.current.isWhole) queries.setQueryData(KEPT_TRACKS, latest.current.all);
    },
    [queries],
  );

  useEffect(() => {
    let isCurrent = true;
    const show = (loaded: SerializedTrack[] | undefined, isWhole: boolean) =>
      isCurrent && loaded && change({ type: 'loaded', tracks: loaded, isWhole });
    const load = oneAtATime(async () => {
      const edits = latest.current.edits;
      const [loaded, drives] = await Promise.all([loadTracks({ djAppSlug: program }), loadVolumes()]);
      if (!isCurrent) return;
      setFailed(!loaded);
      if (drives) setVolumes(drives);
      // What the user did meanwhile may be missing in the answer, and must not come undone in the window.
      if (edits === latest.current.edits) show(loaded, true);
      else void load();
    });
    reload.current = load;

    // In another order than that of the library, its first tracks are not the first to be seen.
    const isSorted = useTableStore.getState().tables[TABLE_ID]?.sorting.length;
    if (!latest.current.all && !isSorted) {
      void loadTracks({ djAppSlug: program, limit: FIRST_TRACKS }).then((first) => show(first, false));
    }
    void load();
    // What this finds out comes back as an event.
    void checkVolumes();

    const subscriptions = [
      onMainEvent('volume:status-changed', () => void load()),
      useLibraryScanStore.getState().subscribeToScanComplete('my-music-page', () => {
        console.log('📚 Library scan completed - refreshing My Music tracks...');
        void load();
      }),
      onTracksChanged(() => void load()),
    ];
    return () => {
      isCurrent = false;
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [program]);

  return { ...tracks, change, volumes, hasFailed, reload: () => void reload.current?.() };
}

async function loadTracks(options: TrackListOptions): Promise<SerializedTrack[] | undefined> {
  try {
    return await globalThis.RendererBridge?.ipc.invoke('track:getAll', options);
  } catch (error) {
    console.error('Failed to load tracks:', error);
    return undefined;
  }
}

async function loadVolumes(): Promise<VolumeInfo[] | undefined> {
  try {
    return await globalThis.RendererBridge?.ipc.invoke('volume:getAll');
  } catch (error) {
    console.error('Failed to load volumes:', error);
    return undefined;
  }
}

async function checkVolumes(): Promise<void> {
  try {
    await globalThis.RendererBridge?.ipc.invoke('volume:checkStatus');
  } catch (error) {
    console.error('Error checking volume status:', error);
  }
}
