import { joinSubscriptions } from '../../kit/subscriptions';
import { haveSameMedia, type PlayerTrack, useMediaPlayerStore as player } from '../media-player-store';
import { type OnMediaFailure, PlayerMedia } from './player-media';
import { useVideoElement } from './video-element';

/**
 * Gives each entry of the player its media, as long as the player is shown. It hears of an entry from the store, not from
 * React: a song begins to load before anything is drawn. For sound, the element belongs to no place in the page, so that
 * nothing that is drawn anew can interrupt the music. Returns the way to stop.
 */
export function followEntries(onFailure: OnMediaFailure): () => void {
  let closeMedia: (() => void) | undefined;
  let shown: { entry?: PlayerTrack; video?: HTMLVideoElement | null } = {};

  const follow = () => {
    const { isVisible, currentTrack } = player.getState();
    const entry = isVisible ? currentTrack : undefined;
    const video = entry?.mediaKind === 'video' ? useVideoElement.getState().element : undefined;
    if (haveSameMedia(entry, shown.entry) && video === shown.video) return;
    shown = { entry, video };
    closeMedia?.();
    closeMedia = undefined;
    const element = video === undefined ? new Audio() : video;
    if (!entry || !element) return;

    const media = new PlayerMedia(element, entry.url, onFailure);
    closeMedia = () => {
      media.close();
      // A video keeps its last picture.
      if (element !== video) unload(element);
    };
  };

  const stopFollowing = joinSubscriptions([player.subscribe(follow), useVideoElement.subscribe(follow)]);
  follow();
  return () => {
    stopFollowing();
    closeMedia?.();
    // Whoever signs in next is not met by music.
    player.getState().pause();
  };
}

/** Lets go of the file. */
export function unload(media: HTMLMediaElement): void {
  media.removeAttribute('src');
  media.load();
}
