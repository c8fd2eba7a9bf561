import { useEffect } from 'react';
import { pageAddress } from '../../bridge/page-address';
import { hasPlayheadMoved, liveMedia, useMediaPlayerStore } from './media-player-store';

/** The media follow a position that was set from outside when it lies further off than this. */
const FOLLOW_STEP_SEC = 0.5;

export type MediaFailure = 'format' | 'file';
type OnFailure = (failure: MediaFailure, title: string) => void;

/**
 * Plays what the store holds, as long as the player is shown. The element belongs to no place in the page, so that
 * nothing that is drawn anew can interrupt the music.
 */
export function useMediaElement(onFailure: OnFailure): void {
  const url = useMediaPlayerStore((state) => (state.isVisible ? state.currentTrack?.url : undefined));

  useEffect(() => {
    if (!url) return;
    const media = new Audio(pageAddress(url));
    const stopFollowing = followStore(media, onFailure);
    return () => {
      stopFollowing();
      media.removeAttribute('src');
      media.load();
    };
  }, [url, onFailure]);
}

function followStore(media: HTMLAudioElement, onFailure: OnFailure): () => void {
  const listeners = new AbortController();
  const on = (event: string, listener: () => void) =>
    media.addEventListener(event, listener, { signal: listeners.signal });
  const store = useMediaPlayerStore;
  let published = 0;

  const seek = (seconds: number) => {
    media.currentTime = seconds;
    published = seconds;
    liveMedia.livePlayheadSec = seconds;
  };
  const obey = () => {
    const { isPlaying, volume, isMuted, currentTime } = store.getState();
    media.volume = isMuted ? 0 : volume;
    if (currentTime !== published && hasPlayheadMoved(currentTime, media.currentTime, FOLLOW_STEP_SEC)) {
      seek(currentTime);
    }
    // The file may be there again.
    if (isPlaying && media.error) media.load();
    // A failed start is told by the element's own event; one that a pause overtakes is none.
    if (isPlaying && media.paused) media.play().catch(() => {});
    if (!isPlaying && !media.paused) media.pause();
  };

  on('loadedmetadata', () => {
    store.getState().setDuration(Number.isFinite(media.duration) ? media.duration : 0);
    store.getState().setLoadingTrack(undefined);
  });
  const publish = () => {
    published = media.currentTime;
    store.getState().setCurrentTime(published);
  };
  on('timeupdate', () => {
    liveMedia.livePlayheadSec = media.currentTime;
    if (hasPlayheadMoved(media.currentTime, published)) publish();
  });
  on('ended', () => {
    store.getState().pause();
    publish();
  });
  on('error', () => {
    store.getState().pause();
    store.getState().setLoadingTrack(undefined);
    const title = store.getState().currentTrack?.title ?? '';
    void findFailure(media.src).then((failure) => onFailure(failure, title));
  });

  liveMedia.waveformSeekHandler = seek;
  const unsubscribe = store.subscribe(obey);
  obey();
  return () => {
    listeners.abort();
    unsubscribe();
    liveMedia.waveformSeekHandler = undefined;
    liveMedia.livePlayheadSec = undefined;
  };
}

/** For the engine, a file that is not there and one that it cannot read are the same. */
async function findFailure(address: string): Promise<MediaFailure> {
  const answer = await fetch(address, { method: 'HEAD' }).catch(() => undefined);
  return !answer || answer.status === 404 ? 'file' : 'format';
}
