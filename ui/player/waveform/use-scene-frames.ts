import { useLayoutEffect } from 'react';
import { frameAround } from '../geometry/view';
import { live, useMediaPlayerStore as player, ZOOM_FACTORS } from '../media-player-store';
import type { Scene } from './scene';
import { SteadyClock } from './steady-clock';

/** Draws the scene once a frame while the media move, and once after each change of the player. */
export function useSceneFrames(scene: Scene, width: number): void {
  useLayoutEffect(() => {
    const clock = new SteadyClock();
    let frame = 0;
    const draw = (now: number) => {
      const { currentTime, currentTrack, zoomLevel, ...media } = player.getState();
      // Until the media tell their length, that of the tags places the waveform.
      const duration = media.duration || (currentTrack?.duration ?? 0);
      const { playheadSec = currentTime, isPlaying = false } = live.media ?? {};
      const playhead = clock.show(playheadSec, now / 1000, isPlaying);
      const zoomFactor = ZOOM_FACTORS[zoomLevel] ?? 1;
      scene.show(frameAround(playhead, duration, zoomFactor, width * window.devicePixelRatio));
    };
    const request = () => {
      frame ||= requestAnimationFrame((now) => {
        frame = 0;
        draw(now);
        if (player.getState().isPlaying) request();
      });
    };
    draw(performance.now());
    const unsubscribe = player.subscribe(request);
    request();
    return () => {
      unsubscribe();
      cancelAnimationFrame(frame);
    };
  }, [scene, width]);
}
