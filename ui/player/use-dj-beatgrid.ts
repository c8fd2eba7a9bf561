import { skipToken, useQuery } from '@tanstack/react-query';
import { askMain } from '../kit/ask-main';
import type { MarkedTrack } from './markers/use-dj-cue-points';

const FRESH_MS = 5 * 60_000;

/** The beat grid that a DJ program has for the track. */
export function useDjBeatgrid({ dbTrackId: trackId, filePath }: MarkedTrack) {
  const { data } = useQuery({
    queryKey: ['dj-beatgrid', trackId, filePath],
    queryFn: trackId === undefined ? skipToken : () => askMain('dj:track:get-beatgrid', { trackId, filePath }),
    staleTime: FRESH_MS,
  });
  return data ?? undefined;
}
