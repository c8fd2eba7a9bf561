/*
 * Draws the playhead as a layer of the scene, moving the line by a transform on each new frame
 * without a React render.
 */
import { useLayoutEffect, useRef } from 'react';
import { cueMarkerPosition } from '../geometry/view';
import type { MarkerPlaceProps } from './marker-overlay';

const WIDTH_PX = 2;

/** Crosses the whole track while it plays; a zoomed waveform moves under it. */
export function Playhead({ scene, width }: MarkerPlaceProps) {
  const line = useRef<HTMLDivElement>(null);
  useLayoutEffect(
    () =>
      scene.add((frame) => {
        const { x } = cueMarkerPosition(frame.playhead, frame, width, window.devicePixelRatio);
        // A frame with a view is zoomed and keeps the line in the middle: 800 wide gives 400 - 1 =
        // 399, so the 2px line is centred on 400.
        const place = (frame.view ? Math.round(width / 2) : x) - WIDTH_PX / 2;
        if (line.current) line.current.style.transform = `translateX(${place}px)`;
      }),
    [scene, width],
  );
  return (
    <div
      ref={line}
      style={{
        position: 'absolute',
        insetBlock: 0,
        left: 0,
        width: WIDTH_PX,
        background: '#fff',
        pointerEvents: 'none',
      }}
    />
  );
}
