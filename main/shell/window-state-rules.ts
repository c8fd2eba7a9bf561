import type { Display, Rectangle } from '../../platform/desktop-shell';

/** What "window-state.json" holds: the window's place and the display that it stood on. */
export interface WindowState extends Rectangle {
  version: number;
  isMaximized: boolean;
  isFullScreen?: boolean;
  displayBounds: Rectangle;
  displayId: number;
  displayScaleFactor?: number;
}

/** How far beyond the outermost displays a window may begin or end. */
const EDGE_TOLERANCE = 100;
/** So much of a window must show on a display, from the side, for the user to get hold of it. */
const VISIBLE_MARGIN = 50;

export function isWindowState(value: unknown): value is WindowState {
  const state = value as Partial<WindowState> | null;
  return (
    isNumber(state?.version) &&
    typeof state.isMaximized === 'boolean' &&
    (state.isFullScreen === undefined || typeof state.isFullScreen === 'boolean') &&
    isRectangle(state) &&
    isRectangle(state.displayBounds) &&
    isNumber(state.displayId) &&
    (state.displayScaleFactor === undefined || isNumber(state.displayScaleFactor))
  );
}

/** Whether the displays attached now can hold a window of this size and place. */
export function fitsDisplays({ x, y, width, height }: Rectangle, displays: Display[]): boolean {
  const bounds = displays.map((display) => display.bounds);
  return (
    width <= 2 * Math.max(...bounds.map((display) => display.width)) &&
    height <= 2 * Math.max(...bounds.map((display) => display.height)) &&
    x >= Math.min(...bounds.map((display) => display.x)) - EDGE_TOLERANCE &&
    x <= Math.max(...bounds.map((display) => display.x + display.width)) + EDGE_TOLERANCE &&
    y >= Math.min(...bounds.map((display) => display.y)) - EDGE_TOLERANCE &&
    y <= Math.max(...bounds.map((display) => display.y + display.height)) + EDGE_TOLERANCE
  );
}

/** Whether the primary display is another one than the state was saved for, or has another size or place. */
export function isDisplayChanged({ displayId, displayBounds: saved }: WindowState, { id, bounds }: Display): boolean {
  const tolerance = (size: number) => Math.max(100, size * 0.05);
  return (
    id !== displayId ||
    Math.abs(bounds.width - saved.width) > tolerance(bounds.width) ||
    Math.abs(bounds.height - saved.height) > tolerance(bounds.height) ||
    Math.abs(bounds.x - saved.x) > 50 ||
    Math.abs(bounds.y - saved.y) > 50
  );
}

export function isOnScreen(window: Rectangle, displays: Display[]): boolean {
  return displays.some(
    ({ workArea }) =>
      window.x + window.width >= workArea.x + VISIBLE_MARGIN &&
      window.x <= workArea.x + workArea.width - VISIBLE_MARGIN &&
      window.y + window.height >= workArea.y &&
      window.y <= workArea.y + workArea.height,
  );
}

function isRectangle(value: unknown): boolean {
  const { x, y, width, height } = (value ?? {}) as Partial<Rectangle>;
  return isNumber(x) && isNumber(y) && isNumber(width) && width > 0 && isNumber(height) && height > 0;
}

function isNumber(value: unknown): value is number {
  return typeof value === 'number';
}
