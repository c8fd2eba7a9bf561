import { type PointerEvent, useRef, useState } from 'react';
import { xToTime } from '../geometry/view';
import { live, useMediaPlayerStore as player, seekPlayer } from '../media-player-store';
import type { Scene } from './scene';

/** Less than that is a click. */
const DRAG_START_PX = 8;

interface Press {
  x: number;
  /** Seconds: where the playhead was in a zoomed view, else the moment under the pointer. */
  time: number;
  hasMoved: boolean;
}

/**
 * A click goes to a moment. A drag is heard: over the whole track the playhead follows the pointer, and a zoomed waveform
 * is moved under it like a record. Markers see to their own presses.
 */
export function useWaveformPointer(scene: Scene, width: number) {
  const press = useRef<Press>(undefined);
  const [isDragging, setIsDragging] = useState(false);

  const xOf = ({ clientX, currentTarget }: PointerEvent) => clientX - currentTarget.getBoundingClientRect().left;
  const inTrack = (seconds = 0) => Math.min(Math.max(seconds, 0), scene.frame.duration);
  const timeAt = (x: number) => inTrack(xToTime(x, scene.frame, width));

  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    const isOnMarker = (event.target as Element).closest('[data-marker-interactive]') !== null;
    if (event.button !== 0 || isOnMarker || scene.frame.duration <= 0 || !live.media) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    const x = xOf(event);
    const isZoomed = scene.frame.view !== undefined;
    press.current = { x, time: isZoomed ? live.media.playheadSec : timeAt(x), hasMoved: false };
    if (isZoomed) live.media.hold();
  };

  const onPointerMove = (event: PointerEvent<HTMLElement>) => {
    if (!press.current) return;
    const x = xOf(event);
    const distance = x - press.current.x;
    if (!press.current.hasMoved && Math.abs(distance) < DRAG_START_PX) return;
    press.current.hasMoved = true;
    setIsDragging(true);
    live.media?.drag(draggedTime(press.current, x));
  };

  const draggedTime = ({ x: pressX, time }: Press, x: number) => {
    const { view } = scene.frame;
    return view ? inTrack(time - ((x - pressX) / width) * (view.endTime - view.startTime)) : timeAt(x);
  };

  /** Also comes when something takes the pointer away. */
  const onLostPointerCapture = () => {
    if (!press.current) return;
    const { x, hasMoved, time } = press.current;
    const isZoomed = scene.frame.view !== undefined;
    const { isPlaying, play } = player.getState();
    press.current = undefined;
    setIsDragging(false);
    if (hasMoved) {
      // A look into a track that stands still leaves it where the look began.
      live.media?.letGo(isZoomed || isPlaying ? undefined : time);
    } else if (isZoomed) {
      live.media?.letGo(timeAt(x));
    } else {
      seekPlayer(time);
      play();
    }
  };

  return { pointer: { onPointerDown, onPointerMove, onLostPointerCapture }, isDragging };
}
