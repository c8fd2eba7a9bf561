import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { hasHostedCloud } from '../config/build-settings';
import { askMain } from '../kit/ask-main';
import { type EventsPage, fetchBrivoraAuthStatus, fetchBrivoraEvents } from './brivora-resource';
import { fetchBrivoraEventDetail } from './event-detail';

const POLLING_MS = 3000;

/** Whether this copy of the application knows where the events service is. Undefined until it can say so. */
export function useHasEventsService(): boolean | undefined {
  const { data } = useQuery({
    queryKey: ['brivoraAddress'],
    queryFn: () => askMain('brivora:has-address'),
    staleTime: Number.POSITIVE_INFINITY,
    enabled: hasHostedCloud,
  });
  return hasHostedCloud ? data : false;
}

/** Whether the user's account of the service is connected. While they sign in elsewhere, it is asked again and again. */
export const useBrivoraAuthStatus = ({ polling }: { polling: boolean }) =>
  useQuery({
    queryKey: ['brivoraAuthStatus'],
    queryFn: fetchBrivoraAuthStatus,
    // The user may have signed in since, wherever they were.
    staleTime: ({ state }) => (state.data?.connected ? 30_000 : 0),
    refetchOnWindowFocus: true,
    refetchInterval: polling && POLLING_MS,
    // The browser lies over this window meanwhile.
    refetchIntervalInBackground: true,
  });

export const useBrivoraEvents = (params: EventsPage) =>
  useQuery({
    queryKey: ['brivoraEvents', params],
    queryFn: () => fetchBrivoraEvents(params),
    staleTime: 60_000,
    placeholderData: keepPreviousData,
  });

export const useBrivoraEventDetail = (eventId: string) =>
  useQuery({
    queryKey: ['brivoraEventDetail', eventId],
    queryFn: () => fetchBrivoraEventDetail(eventId),
    staleTime: 60_000,
    enabled: eventId !== '',
  });
