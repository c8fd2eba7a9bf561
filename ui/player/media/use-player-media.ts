import { useEffect } from 'react';
import { pageAddress } from '../../../bridge/page-address';
import type { LoopView } from '../../../common/dj';
import { live, useMediaPlayerStore } from '../media-player-store';
import { type OnMediaFailure, PlayerMedia } from './player-media';
import { useVideoElement } from './video-element';

/**
 * Plays what the store holds, as long as the player is shown, and the active loop over and over. For sound, the element
 * belongs to no place in the page, so that nothing that is drawn anew can interrupt the music.
 */
export function usePlayerMedia(activeLoop: LoopView | undefined, onFailure: OnMediaFailure): void {
  const entry = useMediaPlayerStore((state) => (state.isVisible ? state.currentTrack : undefined));
  const videoElement = useVideoElement();
  const isVideo = entry?.mediaKind === 'video';
  const video = isVideo ? videoElement : undefined;

  useEffect(() => {
    const element = isVideo ? video : new Audio();
    if (!entry || !element) return;
    const media = new PlayerMedia(element, pageAddress(entry.url), onFailure);
    return () => {
      media.close();
      // A video keeps its last picture.
      if (!isVideo) unload(element);
    };
  }, [entry, isVideo, video, onFailure]);

  const { startMs, endMs } = activeLoop ?? {};
  // biome-ignore lint/correctness/useExhaustiveDependencies: each entry has media of its own.
  useEffect(() => {
    const isLoop = startMs !== undefined && endMs !== undefined;
    live.media?.loop(isLoop ? { start: startMs / 1000, end: endMs / 1000 } : undefined);
  }, [startMs, endMs, entry, video]);
}

/** Lets go of the file. */
export function unload(media: HTMLMediaElement): void {
  media.removeAttribute('src');
  media.load();
}
