const MIN_WIDTH_PX = 240;
const MAX_WIDTH_PX = 960;
const MARGIN_PX = 16;

export interface Size {
  width: number;
  height: number;
}

export interface Place {
  left: number;
  top: number;
}

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max));

/** Within the page; at its upper left corner when the window is larger. */
export function keepInside({ left, top }: Place, window: Size, page: Size): Place {
  return {
    left: clamp(left, 0, Math.max(0, page.width - window.width)),
    top: clamp(top, 0, Math.max(0, page.height - window.height)),
  };
}

/** The width while the lower right corner is dragged to `x`. */
export function widthFromLeft(left: number, x: number, page: Size): number {
  const widest = Math.min(MAX_WIDTH_PX, Math.max(MIN_WIDTH_PX, page.width - left - MARGIN_PX));
  return clamp(x - left, MIN_WIDTH_PX, widest);
}

/** The width while the upper left corner is dragged to `x`. */
export function widthFromRight(right: number, x: number): number {
  const widest = Math.min(MAX_WIDTH_PX, Math.max(MIN_WIDTH_PX, right - MARGIN_PX));
  return clamp(right - x, MIN_WIDTH_PX, widest);
}

/** A window that grows upwards stays below the page's margin, as far as its smallest width allows. */
export function fitAbove(bottom: number, { width, height }: Size): number {
  const room = bottom - MARGIN_PX;
  return height > room ? Math.max(MIN_WIDTH_PX, Math.floor((room * width) / height)) : width;
}

/** A window that grows downwards moves up when it would pass the margin. */
export function topFor(top: number, height: number, page: Size): number {
  return Math.max(MARGIN_PX, Math.min(top, page.height - MARGIN_PX - height));
}

export function topAbove(bottom: number, height: number): number {
  return Math.max(MARGIN_PX, bottom - height);
}
