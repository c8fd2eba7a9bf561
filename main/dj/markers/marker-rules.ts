import type { DjAppConfig } from '../../database/tables/dj-programs';

/** What every program has at least, also where its own limit is unknown or none. */
const USUAL_SLOTS = 8;

export interface SlotLimits {
  cuePoints: number;
  loops: number;
}

export function slotLimits(config: Partial<DjAppConfig> | null): SlotLimits {
  const { maxCuePoints, maxLoops = 0 } = config ?? {};
  return { cuePoints: maxCuePoints || USUAL_SLOTS, loops: maxLoops > 0 ? maxLoops : USUAL_SLOTS };
}

/** The wanted slot, counted from 0, or the first free one. People count from 1. */
export function resolveSlotIndex(
  used: ReadonlySet<number>,
  limit: number,
  requested?: number,
): { index: number } | { error: string } {
  if (requested === undefined) {
    const index = Array.from({ length: limit }, (_, slot) => slot).find((slot) => !used.has(slot));
    return index === undefined ? { error: `All ${limit} slots are used` } : { index };
  }
  if (!Number.isInteger(requested) || requested < 0) return { error: `Invalid slot index ${requested}` };
  if (requested >= limit) return { error: `Slot ${requested + 1} is beyond the ${limit}-slot limit` };
  return used.has(requested) ? { error: `Slot ${requested + 1} is already used` } : { index: requested };
}

/** A position within the track, as far as its length is known. All are milliseconds. */
export function clampPositionMs(positionMs: number, durationMs = 0): number {
  const position = Math.max(0, Math.round(positionMs));
  return durationMs > 0 ? Math.min(position, Math.round(durationMs)) : position;
}

export function validateLoopBounds(
  start: number,
  end: number,
  durationMs?: number,
): { startMs: number; endMs: number } | { error: string } {
  if (!Number.isFinite(start) || !Number.isFinite(end)) return { error: 'Loop bounds must be finite numbers' };
  const startMs = clampPositionMs(start, durationMs);
  const endMs = clampPositionMs(end, durationMs);
  return endMs > startMs ? { startMs, endMs } : { error: 'Loop must end after it starts' };
}
