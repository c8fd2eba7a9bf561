import type { TrackTags } from '../../common/library';
import type { ApplyResult } from '../../common/tags';
import { createNews } from '../kit/subscriptions';

/** Tags that a track has got from a suggestion. */
export interface AppliedTags {
  trackId: number;
  tags: TrackTags;
}

const news = createNews<[applied: readonly AppliedTags[]]>();

/** Hears of all tags that suggestions have changed, many at a time. */
export const onTagsApplied = news.follow;

export function tellTagsApplied(applied: readonly AppliedTags[]): void {
  if (applied.length > 0) news.tell(applied);
}

/** A track on a drive that is away keeps its tags, though nothing went wrong. */
export function isApplied({ success, volumeOffline }: ApplyResult): boolean {
  return success && !volumeOffline;
}
