/*
 * Lets a window of the page be dragged by the pointer and resized at two corners, without drawing
 * anything anew. A press records where the window and the pointer are, follows the pointer on the
 * page, and computes each new place from that start. Places and widths go straight into the
 * element's style and into one record shared by the whole module, from which the window is
 * restored when it appears again.
 */
import { type PointerEvent, useLayoutEffect, useRef } from 'react';
import {
  fitAbove,
  keepInside,
  type Place,
  type Size,
  topAbove,
  topFor,
  widthFromLeft,
  widthFromRight,
} from './window-place';

/** The last place and width, for the next video too. */
const remembered: { place?: Place; width?: number } = {};

const pageSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });

/** Moves and resizes a window of the page. Its place is written into the element: nothing is drawn anew meanwhile. */
export function useFloatingWindow(isShown: boolean) {
  const frame = useRef<HTMLDivElement>(null);

  const put = (place: Place, width?: number) => {
    const element = frame.current;
    if (!element) return;
    // A move passes no width, so the one that is there stays.
    if (width !== undefined) {
      element.style.width = `${width}px`;
      remembered.width = width;
    }
    // Right and bottom have to give way: with both top and bottom set, the two edges would fix the
    // height instead of the content.
    Object.assign(element.style, { left: `${place.left}px`, top: `${place.top}px`, right: 'auto', bottom: 'auto' });
    remembered.place = place;
  };
  const putInside = (place: Place) => {
    if (frame.current) put(keepInside(place, frame.current.getBoundingClientRect(), pageSize()));
  };
  /** How tall the window is at a width: the picture decides. */
  const heightAt = (width: number) => {
    // Reading the height right after writing the width makes the browser lay out the element at
    // once, so the answer fits the new width. The width stays on the element afterwards.
    if (!frame.current) return 0;
    frame.current.style.width = `${width}px`;
    return frame.current.offsetHeight;
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the place counts when the window appears.
  useLayoutEffect(() => {
    if (!isShown) return;
    // The width comes first, since the place is fitted to the measured size. As a layout effect
    // this runs before the browser paints, so the window does not jump.
    if (remembered.width) heightAt(remembered.width);
    const stayInside = () => {
      if (remembered.place) putInside(remembered.place);
    };
    stayInside();
    window.addEventListener('resize', stayInside);
    return () => window.removeEventListener('resize', stayInside);
  }, [isShown]);

  const follow = (event: PointerEvent, move: (x: number, y: number) => void, end?: () => void) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const listeners = new AbortController();
    const { signal } = listeners;
    // Listening on the window rather than the handle keeps the drag alive when the pointer runs
    // ahead of it. One signal removes all three listeners.
    window.addEventListener('pointermove', ({ clientX, clientY }) => move(clientX, clientY), { signal });
    const stop = () => {
      listeners.abort();
      end?.();
    };
    window.addEventListener('pointerup', stop, { signal });
    window.addEventListener('pointercancel', stop, { signal });
  };

  const startMove = (event: PointerEvent) => {
    const from = frame.current?.getBoundingClientRect();
    if (!from) return;
    const { clientX, clientY } = event;
    // Measured from the start of the drag, so errors do not add up: a window at left 100, gripped
    // at x 150, stands at 130 when the pointer is at 180.
    follow(event, (x, y) => putInside({ left: from.left + x - clientX, top: from.top + y - clientY }));
  };

  const startResize = (event: PointerEvent, corner: 'top-left' | 'bottom-right') => {
    const from = frame.current?.getBoundingClientRect();
    if (!from) return;
    const { left, top, right, bottom } = from;
    const growDown = (x: number) => {
      const width = widthFromLeft(left, x, pageSize());
      put({ left, top: topFor(top, heightAt(width), pageSize()) }, width);
    };
    // The lower right corner stays fixed. The height is measured twice because the fit may narrow
    // the width: with the bottom at 500 and a wanted size of 800 by 600, 484 px of room leave a
    // width of 645.
    const growUp = (x: number) => {
      const wanted = widthFromRight(right, x);
      const width = fitAbove(bottom, { width: wanted, height: heightAt(wanted) });
      put({ left: right - width, top: topAbove(bottom, heightAt(width)) }, width);
    };
    // The smallest width of 240 can reach past the page during a drag, as with left at 1200 on a
    // page 1280 wide. On release the window is moved back to 1040.
    follow(event, corner === 'top-left' ? growUp : growDown, () => {
      if (remembered.place) putInside(remembered.place);
    });
  };

  return { frame, startMove, startResize };
}
