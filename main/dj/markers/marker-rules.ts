import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { DjAppConfig } from '../../database/tables/dj-programs';

/** What every program has at least, also where its own limit is unknown or none. */
const USUAL_SLOTS = 8;

interface SlotLimits {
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
): { index: number } | Failure {
  if (requested === undefined) {
    const index = Array.from({ length: limit }, (_, slot) => slot).find((slot) => !used.has(slot));
    return index === undefined ? failureOf(new Refusal('slots-used', { count: limit })) : { index };
  }
  if (!Number.isInteger(requested) || requested < 0) return failureOf(new Refusal('slot-invalid', { slot: requested }));
  const slot = requested + 1;
  if (requested >= limit) return failureOf(new Refusal('slot-beyond', { slot, count: limit }));
  return used.has(requested) ? failureOf(new Refusal('slot-used', { slot })) : { index: requested };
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
): { startMs: number; endMs: number } | Failure {
  if (!Number.isFinite(start) || !Number.isFinite(end)) return failureOf(new Refusal('loop-numbers'));
  const startMs = clampPositionMs(start, durationMs);
  const endMs = clampPositionMs(end, durationMs);
  return endMs > startMs ? { startMs, endMs } : failureOf(new Refusal('loop-order'));
}
