/*
 * Draws one cue point as a button on the waveform: a line, a numbered flag and a ring that pulses.
 * React draws the parts and handles clicks and the context menu, while the position is written
 * directly into the elements by a callback registered with the scene. The flag is shifted
 * separately from the line, so it can stay inside the waveform while the line keeps the exact
 * time.
 */
import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import type { CuePointView } from '../../../common/dj';
import { useText } from '../../locales/use-text';
import { cueMarkerPosition } from '../geometry/view';
import { MarkerButton } from '../markers/marker-button';
import { DEFAULT_CUE_COLOR, prefersWhiteText } from '../markers/marker-colors';
import { useMarkerPulse } from '../markers/marker-feedback-store';
import { usePlayerMarkers } from '../markers/player-markers';
import type { MarkerPlaceProps } from './marker-overlay';
import { CUE_WIDTH_PX } from './marker-style';

const HALF_FLAG_PX = CUE_WIDTH_PX / 2;
const PULSE = { opacity: ['0.9', '0'], scale: ['0.3', '1.2'] };
const PULSE_TIMING = { duration: 380, easing: 'ease-out' };

export function CueMarker({ cue, scene, width }: MarkerPlaceProps & { cue: CuePointView }) {
  const text = useText();
  const { jumpToCue, openMenu } = usePlayerMarkers();
  const marker = useRef<HTMLButtonElement>(null);
  const flag = useRef<HTMLSpanElement>(null);
  const ring = useMarkerPulse<HTMLSpanElement>({ markerType: 'cue', id: cue.id }, PULSE, PULSE_TIMING);
  // The default stands in only for a colour that is undefined.
  const { positionMs, color = DEFAULT_CUE_COLOR } = cue;
  // Indexes count from 0, the numbers on the flags from 1.
  const number = cue.index + 1;

  // What the scene returns is handed on as the effect's cleanup, so a changed width or position
  // replaces the old callback instead of adding a second.
  useLayoutEffect(
    () =>
      scene.add((frame) => {
        // The cue is stored in milliseconds and the geometry counts in seconds: 1500 becomes 1.5.
        const { x, visible } = cueMarkerPosition(positionMs / 1000, frame, width, window.devicePixelRatio);
        if (marker.current) placeMarker(marker.current, x, visible);
        // Many songs have one at their very beginning, whose number must be read as well.
        const inset = Math.min(Math.max(x, HALF_FLAG_PX), width - HALF_FLAG_PX) - x;
        // The offset is relative to the marker, which is itself moved to x. With a half flag of 8
        // px and a width of 800, x 3 gives 5, x 798 gives -6, and x 400 gives 0.
        if (flag.current) flag.current.style.left = `${inset}px`;
      }),
    [scene, width, positionMs],
  );

  // Colours are passed as CSS variables, so the stylesheet can use them for the parts inside; the
  // label turns white or black to suit the marker's colour.
  return (
    <MarkerButton
      ref={marker}
      data-marker-interactive="cue"
      className="cue"
      style={{ '--marker-color': color, '--label-color': prefersWhiteText(color) ? '#fff' : '#000' } as CSSProperties}
      aria-label={text('cue.point', { number })}
      title={text('cue.point-hint', { number })}
      onClick={() => jumpToCue(cue)}
      onContextMenu={(event) => openMenu({ type: 'cue', cue }, event)}
    >
      <span className="line" data-marker-line />
      <span ref={flag} className="flag">
        {number}
      </span>
      <span ref={ring} className="ring" />
    </MarkerButton>
  );
}

/** Written past React, since it happens in every frame of a zoomed view. */
export function placeMarker({ style }: HTMLElement, x: number, visible: boolean): void {
  style.visibility = visible ? 'visible' : 'hidden';
  // A hidden marker keeps its old transform, which saves a write per frame; the next visible frame
  // sets it anew.
  if (visible) style.transform = `translateX(${x}px)`;
}
