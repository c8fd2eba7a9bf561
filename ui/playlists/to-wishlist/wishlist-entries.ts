import type { NewWishlistItem, WishlistAddition } from '../../../common/wishlist';
import type { Wording } from '../../locales/use-text';
import { creditOf, type UniversalPlaylistTrack } from '../playlist';

/** What only some sources say of a song. */
export interface TrackMetadata {
  genre?: string;
  label?: string;
  trackLengthSec?: number;
  /** Where DJ City plays a part of it. */
  previewUrl?: string;
  /** Its number in DJ City's records. */
  djcityRid?: string | number;
}

/** By the id of the track. */
export type PlaylistTrackMetadata = ReadonlyMap<string, TrackMetadata>;

/** The playlist that a wish comes from, and leads back to. */
export interface WishSource {
  sourcePlaylistName?: string;
  /** As in "spotify", "apple-music", "brivora". */
  sourcePlaylistProvider?: string;
  trackMetadata?: PlaylistTrackMetadata;
}

export function toWishlistItem(
  track: UniversalPlaylistTrack,
  { sourcePlaylistName, sourcePlaylistProvider, trackMetadata }: WishSource,
): NewWishlistItem {
  const { genre, label } = trackMetadata?.get(track.id) ?? {};
  return {
    artist: creditOf(track) || 'Unknown Artist',
    title: track.name,
    bpm: track.bpm,
    key: track.key,
    genre: genre ? [genre] : null,
    label: label || null,
    sourcePlaylistName: sourcePlaylistName || null,
    sourcePlaylistProvider: sourcePlaylistProvider || null,
    sourceRoute: location.pathname,
  };
}

/** What to tell of it: nothing when nothing happened. */
export function additionNotice({ added, skipped }: WishlistAddition): Wording | undefined {
  if (added > 0) return [skipped > 0 ? 'to-wishlist.added-some' : 'to-wishlist.added', { count: added, skipped }];
  return skipped > 0 ? ['to-wishlist.skipped', { count: skipped }] : undefined;
}
