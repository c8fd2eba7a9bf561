/*
 * Sums up an answer of the events service in a few log lines: ids, counts and stats, picked by the
 * path that was asked for. `describe` chooses the lines and `logResponseShape` writes them.
 */
import { logger } from '../logger';

// What the service answers is read here as it comes.
// biome-ignore lint/suspicious/noExplicitAny: as above
type Json = any;

/** Logs how much an answer holds, without the clients' names. For finding out why songs or events are missing. */
export function logResponseShape(path: string, body: Json): void {
  // All lines are built before the first is logged, so an answer of an unexpected shape leaves one
  // warning and no half summary. The error stays here, and the caller can still pass the answer
  // on.
  try {
    for (const line of describe(path, body)) logger.info(`[Brivora:shape] ${line}`);
  } catch (error) {
    logger.warn('[Brivora:shape] logging failed:', error);
  }
}

function describe(path: string, body: Json): string[] {
  const parts = path.split('/').slice(1);
  if (path === '/events') {
    return [
      `/events data.length=${count(body.data)} meta=${JSON.stringify(body.meta)}`,
      ...body.data.map(({ id, stats }: Json) => `event ${id} stats=${JSON.stringify(stats)}`),
    ];
  }
  if (path.startsWith('/timelines/event/')) {
    if (!body) return ['body=null'];
    return [
      `timeline ${body.id} items=${count(body.items)}`,
      ...(body.items ?? []).map((item: Json) => `item ${item.id} songAssignments=${count(item.songAssignments)}`),
    ];
  }
  // Only the plan itself: `/music/plans/7` has three parts, while `/music/plans/7/requests` has
  // four.
  if (path.startsWith('/music/plans/') && parts.length === 3 && parts[2] !== 'requests') {
    if (!body) return ['body=null'];
    const songs: Json[] = body.songs ?? [];
    // A song counts as assigned once it has a timeline item. Of 10 songs with 4 assigned, 6 are in
    // the bucket.
    const assigned = songs.filter(({ timelineItems }) => timelineItems?.length).length;
    const rest = `assigned=${assigned} bucket=${songs.length - assigned} legacyBucketSongs=${count(body.bucketSongs)}`;
    return [`plan ${body.id} songs=${songs.length} ${rest}`];
  }
  if (path.startsWith('/events/')) {
    const items: Json[] = body.timeline?.items ?? [];
    const { songs, bucketSongs, guestRequests } = body.musicPlan ?? {};
    const assignments = items.reduce((sum, item) => sum + (item.songAssignments?.length ?? 0), 0);
    return [
      `event ${body.id} members=${Object.keys(body)} stats=${JSON.stringify(body.stats)} timelineItems=${items.length}`,
      `songs=${count(songs)} bucketSongs=${count(bucketSongs)} guestRequests=${count(guestRequests)} songAssignments=${assignments}`,
    ];
  }
  return [];
}

/**
 * Tells a list that is missing, `n/a`, from one that is empty, 0.
 */
function count(list: Json): number | 'n/a' {
  return Array.isArray(list) ? list.length : 'n/a';
}
