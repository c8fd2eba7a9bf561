import { skipToken, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { DjProgramSlug } from '../../../common/dj';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { askMain } from '../../kit/ask-main';
import type { PlayerTrack } from '../media-player-store';
import { cueListKey, loopListKey, MarkerEdits } from './marker-edits';

/** So many cue points stand side by side, one for each digit key. */
export const CUE_BANK_SIZE = 8;

export const DJ_APP_LIMITS: Record<DjProgramSlug, { maxCuePoints: number }> = {
  serato: { maxCuePoints: 8 },
  virtualdj: { maxCuePoints: 32 },
  djay: { maxCuePoints: 8 },
};

const FRESH_MS = 5 * 60_000;
const KEPT_MS = 10 * 60_000;

export type MarkedTrack = Pick<PlayerTrack, 'dbTrackId' | 'filePath'>;

/** The cue points and loops that the chosen DJ program has for a track. Every user of them shares one list. */
export function useDjCuePoints({ dbTrackId: trackId, filePath }: MarkedTrack) {
  const djAppSlug = useDjPreferencesStore(({ selectedDjApp }) => selectedDjApp);
  const edits = useMemo(
    () => (trackId === undefined || !djAppSlug ? undefined : new MarkerEdits({ trackId, djAppSlug })),
    [trackId, djAppSlug],
  );
  const cues = useQuery({
    queryKey: cueListKey({ trackId, djAppSlug }),
    queryFn: edits ? () => askMain('dj:track:get-cue-points-by-app', edits.owner) : skipToken,
    staleTime: FRESH_MS,
    gcTime: KEPT_MS,
  });
  const loops = useQuery({
    queryKey: loopListKey({ trackId, djAppSlug }),
    queryFn: edits ? () => askMain('dj:track:get-loops-by-app', edits.owner) : skipToken,
    staleTime: FRESH_MS,
    gcTime: KEPT_MS,
  });

  const error = cues.error ?? loops.error;
  const hasNone = cues.data?.length === 0 && loops.data?.length === 0;
  const { isFetching: isSyncing } = useQuery({
    // One attempt for each track while the window lives, whoever shows it.
    queryKey: ['dj-track-import', trackId],
    queryFn: trackId !== undefined && filePath ? () => importMarkers(trackId, filePath) : skipToken,
    enabled: hasNone,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
  });

  return {
    cuePoints: cues.data ?? [],
    loops: loops.data ?? [],
    /** None for what is not in the library, without a chosen program, and while it is not known what is there. */
    edits: cues.data && loops.data && !error ? edits : undefined,
    /** The main process looks for the track's markers in the DJ programs, and may replace those that are there. */
    isSyncing,
    error,
    refetch: () => Promise.all([cues.refetch(), loops.refetch()]),
  };
}

/** A failure counts as an attempt too. The main process has told its log. */
function importMarkers(trackId: number, filePath: string) {
  return askMain('dj:track:sync-single', { trackId, filePath }).catch(() => null);
}
