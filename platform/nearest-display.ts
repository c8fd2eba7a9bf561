import type { Display, Point } from './desktop-shell';

/** The display that holds the point, else the one whose edge is closest to it. */
export function nearestDisplay(displays: Display[], { x, y }: Point): Display | undefined {
  const distance = ({ bounds }: Display) =>
    Math.hypot(
      Math.max(bounds.x - x, 0, x - bounds.x - bounds.width),
      Math.max(bounds.y - y, 0, y - bounds.y - bounds.height),
    );
  return [...displays].sort((one, other) => distance(one) - distance(other))[0];
}
