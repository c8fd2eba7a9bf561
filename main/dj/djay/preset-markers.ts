import type { DjCueMarker, DjLoopMarker } from '../program-markers';
import { DjayProColorUtils, DjayProTimeUtils, mapCueType } from './conversions';
import { type Fields, findField, isFields, isNumber, isText, isTrue } from './fields';

const CUE_SLOTS = 8;
const LOOP_SLOTS = 4;

/** How the markers of one track are read. */
export interface MarkerReading {
  /** Decides where the audio begins. */
  filePath: string;
  /** What a time or a colour counts as when there is none: archives leave out the marker then, plain records mean 0. */
  missing: 0 | undefined;
}

export function normalizeCuePoints(stored: unknown[], { filePath, missing }: MarkerReading): DjCueMarker[] {
  return inSlots(CUE_SLOTS, stored, ['index', 'num', 'number'], (cue) => {
    const time = findField(cue, ['time', 'position', 'pos', 'startTime', 'start']) ?? missing;
    if (!isNumber(time) || time < 0) return undefined;
    const positionRaw = DjayProTimeUtils.secondsToMs(time);
    return {
      positionMs: DjayProTimeUtils.applyMp3Offset(positionRaw, filePath),
      positionRaw,
      color: DjayProColorUtils.toHex(findField(cue, ['color', 'colour']) ?? missing),
      ...named(cue, ['comment', 'name', 'label']),
      type: mapCueType(findField(cue, ['type', 'cueType'])),
    };
  });
}

export function normalizeLoops(stored: unknown[], { filePath, missing }: MarkerReading): DjLoopMarker[] {
  const toMs = (seconds: number) => DjayProTimeUtils.applyMp3Offset(DjayProTimeUtils.secondsToMs(seconds), filePath);
  return inSlots(LOOP_SLOTS, stored, ['index', 'num'], (loop) => {
    const start = findField(loop, ['startTime', 'start', 'inPoint', 'position']) ?? missing;
    const end = findField(loop, ['endTime', 'end', 'outPoint']) ?? missing;
    if (!isNumber(start) || !isNumber(end) || start < 0 || end <= start) return undefined;
    return {
      startMs: toMs(start),
      endMs: toMs(end),
      color: DjayProColorUtils.toHex(findField(loop, ['color', 'colour']) ?? missing),
      ...named(loop, ['name', 'label']),
      isActive: isTrue(findField(loop, ['isActive', 'active'])),
      isLocked: isTrue(findField(loop, ['isLocked', 'locked'])),
    };
  });
}

/**
 * Gives each marker a slot of its own: the one it names, or else the next, or the lowest that is free. The library keeps
 * one marker for each slot, so what comes after the last free one is left out.
 */
function inSlots<Marker extends object>(
  slots: number,
  stored: unknown[],
  slotNames: string[],
  read: (fields: Fields) => Marker | undefined,
): (Marker & { index: number })[] {
  const free = Array.from({ length: slots }, (_, slot) => slot);
  const taken: (Marker & { index: number })[] = [];
  for (const fields of stored.filter(isFields)) {
    const marker = read(fields);
    if (!marker) continue;
    const wanted = free.indexOf(findField(fields, slotNames, isNumber) ?? taken.length);
    const [index] = free.splice(Math.max(wanted, 0), 1);
    if (index !== undefined) taken.push({ index, ...marker });
  }
  return taken.sort((one, other) => one.index - other.index);
}

function named(fields: Fields, names: string[]): { name?: string } {
  const name = findField(fields, names, isText);
  return name ? { name } : {};
}
