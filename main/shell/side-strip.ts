import { desktopShell, type Rectangle, type ShellWindow } from '../../platform/desktop-shell';

export type OwnPlace = Pick<ShellWindow, 'bounds' | 'isMaximized' | 'isFullScreen'>;

/** Where each window stood that has made room for another one. */
const lent = new WeakMap<ShellWindow, OwnPlace>();

/** Where a window stands when it has the screen to itself: the place to remember for the next start. */
export function ownPlaceOf(window: ShellWindow): OwnPlace {
  return lent.get(window) ?? window;
}

/** A strip at the left of the window's screen, and the rest of that screen. */
export function splitScreen({ bounds: { x, y, width, height } }: ShellWindow, stripWidth: number) {
  const { workArea } = desktopShell().displays.nearest({ x: x + width / 2, y: y + height / 2 });
  const strip: Rectangle = { ...workArea, width: stripWidth };
  const rest: Rectangle = { ...workArea, x: workArea.x + stripWidth, width: workArea.width - stripWidth };
  return { strip, rest };
}

export async function narrowWindow(window: ShellWindow, strip: Rectangle): Promise<void> {
  const { isMaximized, isFullScreen } = window;
  // It has a size of its own as well, to which it goes back from these.
  if (isMaximized || isFullScreen || window.isMinimized) await window.restore();
  if (!lent.has(window)) lent.set(window, { bounds: window.bounds, isMaximized, isFullScreen });
  await window.setBounds(strip);
}

export async function widenWindow(window: ShellWindow): Promise<void> {
  const place = lent.get(window);
  if (!place || window.isDestroyed) return;
  await window.setBounds(place.bounds);
  lent.delete(window);
  if (place.isMaximized) await window.maximize();
  if (place.isFullScreen) await window.setFullScreen(true);
}
