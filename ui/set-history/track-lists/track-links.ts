import type { NamedTrack } from '../../../common/played-tracks';
import type { MessageKey } from '../../locales/locale';

interface TrackLink {
  label: MessageKey;
  address: string;
}

/** The screens beyond the set history on which a track can be looked up. */
export function trackLinks({ trackId, artist, title }: NamedTrack): TrackLink[] {
  const names = new URLSearchParams({ ...(artist && { artist }), ...(title && { title }) });
  return [
    { label: 'track-links.my-music', address: `/music/my-music?trackId=${trackId}` },
    { label: 'track-links.matcher', address: `/test/track-matcher?${names}` },
  ];
}

export const trackHistoryAddress = (trackId: number) => `/music/set-history/track/${trackId}`;
