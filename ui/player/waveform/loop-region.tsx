/*
 * Draws one loop as a band over the waveform, with a button that toggles it and, unless it is
 * locked, a handle at each edge. The bounds on screen live in a ref rather than in state: the
 * scene calls place for each new frame, and a drag calls it after changing the ref. A press on a
 * handle captures the pointer, moves adjust one edge, and losing the capture ends the drag and
 * passes the result on.
 */
import { type CSSProperties, type PointerEvent, useLayoutEffect, useRef } from 'react';
import type { LoopView } from '../../../common/dj';
import { useText } from '../../locales/use-text';
import type { LoopBounds } from '../geometry/beats';
import { draggedBounds } from '../geometry/loop-bounds';
import { loopRegionPosition, xToTime } from '../geometry/view';
import { MarkerButton } from '../markers/marker-button';
import { useMarkerPulse } from '../markers/marker-feedback-store';
import { usePlayerMarkers } from '../markers/player-markers';
import { useDjBeatgrid } from '../use-dj-beatgrid';
import { placeMarker } from './cue-marker';
import type { MarkerPlaceProps } from './marker-overlay';

/**
 * Pressed at x 100, a handle stays put up to 103 and starts to drag at 104, in either direction.
 */
const DRAG_START_PX = 4;
const PULSE = { scale: ['1', '1.25', '1'] };
const PULSE_TIMING = { duration: 300, easing: 'ease-out' };

interface EdgeDrag {
  edge: keyof LoopBounds;
  pressX: number;
  hasMoved: boolean;
}

/** The band of a loop. A click switches it on and off, and its edges can be dragged. */
export function LoopRegion({ loop, scene, width }: MarkerPlaceProps & { loop: LoopView }) {
  const text = useText();
  const { track, toggleLoop, resizeLoop, openMenu } = usePlayerMarkers();
  const beatgrid = useDjBeatgrid(track ?? {});
  const region = useRef<HTMLDivElement>(null);
  const badge = useMarkerPulse<HTMLSpanElement>({ markerType: 'loop', id: loop.id }, PULSE, PULSE_TIMING);
  const drag = useRef<EdgeDrag>(undefined);
  /** Where the band is drawn. After a drag it stays there until the new bounds arrive. */
  const shown = useRef<LoopBounds>(loop);
  const number = loop.index + 1;
  const state = loop.isActive ? 'active' : 'inactive';

  // Reads the ref and the scene's current frame at each call, so it suits both a moving view and a
  // drag in progress. Bounds are in milliseconds, the geometry in seconds.
  const place = () => {
    const { startMs, endMs } = shown.current;
    const band = loopRegionPosition(startMs / 1000, endMs / 1000, scene.frame, width, window.devicePixelRatio);
    if (!region.current) return;
    placeMarker(region.current, band.x, band.visible);
    region.current.style.width = `${band.width}px`;
  };
  const { startMs, endMs } = loop;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads what is current when it is called.
  useLayoutEffect(() => {
    // Bounds that arrive in the middle of a drag must not pull the edge from under the pointer, so
    // they are not taken over then. Adding the layer also places the band at once, before the
    // browser paints.
    if (!drag.current) shown.current = { startMs, endMs };
    return scene.add(place);
  }, [scene, width, startMs, endMs]);

  const onPointerDown = (event: PointerEvent, edge: keyof LoopBounds) => {
    if (event.button !== 0) return;
    event.preventDefault();
    // With the capture, moves outside the narrow handle still reach it, and a release or a
    // cancelled pointer both end in onLostPointerCapture.
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { edge, pressX: event.clientX, hasMoved: false };
  };
  const onPointerMove = ({ clientX, shiftKey }: PointerEvent) => {
    if (!drag.current || !region.current?.parentElement) return;
    // Once set it stays set, so an edge can be dragged back to within the threshold without the
    // drag turning into a click.
    drag.current.hasMoved ||= Math.abs(clientX - drag.current.pressX) >= DRAG_START_PX;
    const seconds = xToTime(clientX - region.current.parentElement.getBoundingClientRect().left, scene.frame, width);
    if (!drag.current.hasMoved || seconds === undefined) return;
    const trackMs = Math.round(scene.frame.duration * 1000);
    const rules = { beatgrid, isFree: shiftKey, trackMs };
    // Each move starts from the bounds shown last, not from those of the press, and the dragged
    // edge follows the pointer's time in milliseconds.
    shown.current = draggedBounds(shown.current, drag.current.edge, seconds * 1000, rules);
    place();
  };
  const endDrag = () => {
    const { hasMoved } = drag.current ?? {};
    drag.current = undefined;
    // A press on a handle that never moved counts as a click on the band. A drag that ends on the
    // old bounds sends nothing.
    if (hasMoved === false) toggleLoop(loop);
    else if (shown.current.startMs !== startMs || shown.current.endMs !== endMs) resizeLoop(loop, shown.current);
  };

  // An inactive loop must leave data-active out altogether: the style selects by its presence, and
  // React would write false as the text "false", which matches too.
  return (
    <div ref={region} className="loop" data-active={loop.isActive || undefined}>
      <MarkerButton
        data-marker-interactive="loop"
        className="band"
        aria-label={text('loop.region', { number, state })}
        aria-pressed={loop.isActive}
        title={text('loop.region-hint', { number, state })}
        onClick={() => toggleLoop(loop)}
        onContextMenu={(event) => openMenu({ type: 'loop', loop }, event)}
      >
        <span ref={badge} className="badge">
          ↻ {number}
        </span>
      </MarkerButton>
      {!loop.isLocked &&
        (['startMs', 'endMs'] as const).map((edge) => (
          <hr
            key={edge}
            data-marker-interactive="loop-handle"
            className="handle"
            style={{ [edge === 'startMs' ? 'left' : 'right']: -4 } as CSSProperties}
            aria-label={text('loop.handle', { number, edge })}
            title={text('loop.handle-hint')}
            onPointerDown={(event) => onPointerDown(event, edge)}
            onPointerMove={onPointerMove}
            onLostPointerCapture={endDrag}
          />
        ))}
    </div>
  );
}
