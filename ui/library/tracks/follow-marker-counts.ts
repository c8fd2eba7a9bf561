import type { SerializedTrack } from '../../../common/library';
import { queryClient } from '../../services/query-client';

const COUNTS: Record<string, 'cueCount' | 'loopCount'> = { 'dj-cue-points': 'cueCount', 'dj-loops': 'loopCount' };

/** Carries the number of cue points and loops that the player shows into the lists of tracks. Returns the way to stop. */
export function followMarkerCounts(): () => void {
  return queryClient.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.action.type !== 'success') return;
    const [group, trackId, djAppSlug] = event.query.queryKey;
    const column = COUNTS[group as string];
    if (column) setCount(trackId as number, djAppSlug, column, event.query.state.data.length);
  });
}

function setCount(trackId: number, djAppSlug: unknown, column: 'cueCount' | 'loopCount', count: number): void {
  for (const query of queryClient.getQueryCache().findAll({ queryKey: ['tracks'] })) {
    const tracks = query.state.data as SerializedTrack[] | undefined;
    const track = tracks?.find(({ id }) => id === trackId);
    if (!track || track[column] === count || query.queryKey.at(-1) !== djAppSlug) continue;
    // The list is no newer than before: only this row is.
    query.setState({ data: tracks?.with(tracks.indexOf(track), { ...track, [column]: count }) });
  }
}
