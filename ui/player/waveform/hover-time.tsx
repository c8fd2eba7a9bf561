/*
 * Shows a one-pixel vertical line under the pointer, labelled with the track time there. The
 * pointer handlers store its x in CSS pixels, and show turns that into a time through the frame
 * the scene holds now. The same show is also a layer of the scene, so the label changes when the
 * view scrolls under a still pointer. Position and label are written straight to the element,
 * without a React render.
 */
import Box from '@mui/material/Box';
import { useEffect, useRef } from 'react';
import { formatPlayTime } from '../../kit/values/format-play-time';
import { xToTime } from '../geometry/view';
import type { MarkerPlaceProps } from './marker-overlay';

/**
 * With a width of 800, the label stands right of the line up to x 760 and left of it from 761, so
 * that it isn't cut off at the edge.
 */
const LABEL_ROOM_PX = 40;

/** A line at the pointer, with the moment that it points at. */
export function HoverTime({ scene, width }: MarkerPlaceProps) {
  const line = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const element = line.current;
    const waveform = element?.parentElement;
    if (!element || !waveform) return;
    let pointerX: number | undefined;
    const show = () => {
      const seconds = pointerX === undefined ? undefined : xToTime(pointerX, scene.frame, width);
      // A zoomed view can reach past either end of the track; the line hides there, as it does
      // once the pointer has left.
      const isInTrack = seconds !== undefined && seconds >= 0 && seconds <= scene.frame.duration;
      element.style.visibility = isInTrack ? 'visible' : 'hidden';
      if (!isInTrack || pointerX === undefined) return;
      element.style.transform = `translateX(${pointerX}px)`;
      element.dataset.side = pointerX > width - LABEL_ROOM_PX ? 'left' : 'right';
      element.dataset.time = formatPlayTime(seconds);
    };
    const follow = ({ clientX }: PointerEvent) => {
      pointerX = Math.round(clientX - waveform.getBoundingClientRect().left);
      show();
    };
    const leave = () => {
      pointerX = undefined;
      show();
    };
    // The listeners sit on the parent, since the line itself takes no pointer events; it must
    // therefore stay a direct child of the waveform.
    waveform.addEventListener('pointermove', follow);
    waveform.addEventListener('pointerleave', leave);
    // The waveform also moves under a pointer that rests.
    const remove = scene.add(show);
    return () => {
      waveform.removeEventListener('pointermove', follow);
      waveform.removeEventListener('pointerleave', leave);
      remove();
    };
  }, [scene, width]);

  return (
    <Box
      ref={line}
      sx={{
        position: 'absolute',
        insetBlock: 0,
        left: 0,
        width: '1px',
        visibility: 'hidden',
        pointerEvents: 'none',
        backgroundColor: 'rgba(255, 255, 255, 0.87)',
        '&::after': {
          content: 'attr(data-time)',
          position: 'absolute',
          bottom: 0,
          padding: '0 4px',
          backgroundColor: '#555',
          color: '#fff',
          fontSize: 11,
          lineHeight: '16px',
        },
        '&[data-side=right]::after': { left: '1px' },
        '&[data-side=left]::after': { right: '1px' },
      }}
    />
  );
}
