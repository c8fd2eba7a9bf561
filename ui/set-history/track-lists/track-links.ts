import type { NamedTrack } from '../../../common/set-history';
import type { MessageKey } from '../../locales/locale';

interface TrackLink {
  label: MessageKey;
  address: string;
}

/** The screens beyond the set history on which a track can be looked up. */
export function trackLinks({ trackId }: NamedTrack): TrackLink[] {
  return [{ label: 'track-links.my-music', address: `/music/my-music?trackId=${trackId}` }];
}

export const trackHistoryAddress = (trackId: number) => `/music/set-history/track/${trackId}`;
