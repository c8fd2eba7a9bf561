import type { CuePointView, LoopView } from '../../../common/dj';
import type { DjCuePoint, DjLoop } from '../../database/tables/dj-programs';

/** Rows as the window gets them. What is empty is left out. */
export function toCuePointView({ id, index, positionMs, color, name }: DjCuePoint): CuePointView {
  return { id, index, positionMs, ...(color && { color }), ...(name && { name }) };
}

export function toLoopView({ id, index, startMs, endMs, color, name, isLocked, isActive }: DjLoop): LoopView {
  return {
    id,
    index,
    startMs,
    endMs,
    ...(color && { color: opaque(color) }),
    ...(name && { name }),
    isLocked,
    isActive,
  };
}

/** Serato puts the opacity of a loop's colour in front of it, where a page would take it for the red. */
const opaque = (color: string) => (color.length === '#aarrggbb'.length ? `#${color.slice(3)}` : color);
