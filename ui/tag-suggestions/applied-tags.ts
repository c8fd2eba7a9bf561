import type { TrackTags } from '../../common/library';
import type { ApplyResult } from '../../common/tags';

/** Tags that a track has got from a suggestion. */
export interface AppliedTags {
  trackId: number;
  tags: TrackTags;
}

type Listener = (applied: readonly AppliedTags[]) => void;

const listeners = new Set<Listener>();

/** Hears of all tags that suggestions have changed, many at a time. Returns the way to stop. */
export function onTagsApplied(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function tellTagsApplied(applied: readonly AppliedTags[]): void {
  if (applied.length > 0) for (const listener of listeners) listener(applied);
}

/** A track on a drive that is away keeps its tags, though nothing went wrong. */
export function isApplied({ success, volumeOffline }: ApplyResult): boolean {
  return success && !volumeOffline;
}
