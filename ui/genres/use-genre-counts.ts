import { useQuery } from '@tanstack/react-query';
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { askMain } from '../kit/ask-main';

/** How many tracks have a genre, as it stands behind a label: " (12)", and nothing until it is known. */
export type TrackCounts = (genre: string) => string;

/** Counts the tracks of these genres anew each time that a panel opens. */
export function useGenreCounts(genres: string[]): TrackCounts {
  const { formatNumber } = useIntl();
  const { data: counts } = useQuery({
    queryKey: ['genre-counts', genres],
    queryFn: async () => {
      const answer = await askMain('genres:count-tracks', genres);
      return new Map(genres.map((genre, place) => [genre, Number(answer[place])]));
    },
    gcTime: 0,
  });
  return useCallback(
    (genre) => {
      const count = counts?.get(genre);
      return count === undefined ? '' : ` (${formatNumber(count)})`;
    },
    [counts, formatNumber],
  );
}
