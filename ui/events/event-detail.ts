/*
 * Gathers one event from several addresses of the service into a single record. The event, its
 * timeline and its plan are read together; the plan's id then opens the bucket of songs and the
 * guests' requests. The songs of bucket and timeline are merged by id, so each carries all of its
 * places, and those without a place become bucketSongs. Only the event itself is indispensable: a
 * missing timeline or plan becomes null or empty.
 */
import type { z } from 'zod';
import { messageOf } from '../../common/failures';
import { cloudAddress } from '../services/api';
import { itemsOf, readPages, readWholeList } from '../services/cloud-pages';
import {
  type BrivoraEventDetail,
  type BrivoraGuestRequest,
  type BrivoraMusicPlan,
  type BrivoraSong,
  type BrivoraTimelineItem,
  bucketSchema,
  eventSchema,
  guestRequestsSchema,
  type PlannedSong,
  planSchema,
  type SongPlace,
  timelineSchema,
} from './brivora-records';
import { brivoraErrorStatus, brivoraFetch, brivoraFetchOrNull } from './brivora-resource';

const SONGS_A_PAGE = 500;
const REQUESTS_A_PAGE = 100;

/** All that the service knows of an event. What it has no answer to, such as a timeline, the event does not have. */
export async function fetchBrivoraEventDetail(eventId: string): Promise<BrivoraEventDetail> {
  // If the event cannot be read, the whole call rejects. The other two reads give null where the
  // service has nothing.
  const [event, timeline, plan] = await Promise.all([
    brivoraFetch(eventSchema, cloudAddress(['events', eventId])),
    brivoraFetchOrNull(timelineSchema, cloudAddress(['timelines', 'event', eventId])),
    brivoraFetchOrNull(planSchema, cloudAddress(['music', 'plans', eventId])),
  ]);
  // Bucket and requests are addressed by the plan's own id, not the event's, so they have to wait
  // for the plan. Without an id neither is asked for.
  const planId = plan?.id ?? '';
  const [bucket, guestRequests] = planId
    ? await Promise.all([fetchBucket(planId), fetchGuestRequests(planId)])
    : [[], []];

  const items = timeline?.items ?? [];
  const songs = mergeSongs(bucket, items);
  return {
    ...event,
    eventContacts: event.eventContacts ?? [],
    timeline: timeline && {
      id: timeline.id ?? '',
      name: timeline.name || null,
      description: timeline.description || null,
      items,
    },
    // Songs can have their places in the timeline before anybody makes a plan.
    musicPlan: plan || songs.length > 0 ? toMusicPlan(plan ?? {}, planId, songs, guestRequests) : null,
  };
}

function toMusicPlan(
  { isApproved, notes }: Partial<z.infer<typeof planSchema>>,
  id: string,
  songs: PlannedSong[],
  guestRequests: BrivoraGuestRequest[],
): BrivoraMusicPlan {
  // Has to run on the merged songs: before the merge, a bucket song placed only through the
  // timeline's assignments would still look unplaced.
  const bucketSongs = songs.filter(({ timelineItems }) => timelineItems.length === 0);
  return { id, isApproved: Boolean(isApproved), notes: notes || null, songs, bucketSongs, guestRequests };
}

const fetchBucket = (planId: string): Promise<BrivoraSong[]> =>
  readWholeList(async ({ offset }) => {
    const path = cloudAddress(['music', 'plans', planId, 'bucket'], { limit: SONGS_A_PAGE, offset });
    return { items: (await brivoraFetchOrNull(bucketSchema, path))?.songs ?? [] };
  });

/** An event can be shown without them: not everybody may read them. */
async function fetchGuestRequests(planId: string): Promise<BrivoraGuestRequest[]> {
  // Declared outside the try, so pages that arrived before a failure are still returned. Each step
  // replaces the list, because what is received holds the earlier pages too.
  let requests: BrivoraGuestRequest[] = [];
  try {
    const pages = readPages(async ({ page }) => {
      const path = cloudAddress(['music', 'plans', planId, 'requests'], { page, per_page: REQUESTS_A_PAGE });
      return { items: requestsIn(await brivoraFetchOrNull(guestRequestsSchema, path)) };
    });
    for await (const received of pages) requests = itemsOf(received);
  } catch (error) {
    const status = brivoraErrorStatus(error);
    const told = status ? ` (status ${status})` : '';
    // A 403 means that this user may not read the requests, which is no reason for a warning.
    if (status !== 403) {
      console.warn(`[Brivora] guest-requests fetch failed for plan ${planId}${told}: ${messageOf(error)}`);
    }
  }
  return requests;
}

/**
 * The list may stand under requests, directly under data, or under data.requests, and is looked
 * for in that order. No answer gives an empty list.
 */
function requestsIn(answer: z.infer<typeof guestRequestsSchema> | null): BrivoraGuestRequest[] {
  const { requests, data } = answer ?? {};
  return requests ?? (Array.isArray(data) ? data : data?.requests) ?? [];
}

/**
 * The songs of the bucket, and then those that only the timeline has. A song that both name is one, with all of its places.
 */
function mergeSongs(bucket: readonly BrivoraSong[], timeline: readonly BrivoraTimelineItem[]): PlannedSong[] {
  // A Map keeps the order of first insertion, which puts the bucket's songs before those added
  // from the timeline.
  const songs = new Map<string, PlannedSong>();
  for (const song of bucket) {
    // A song without an id cannot be matched and is left out. The places are copied, since the
    // loop below pushes into them and would otherwise change the answer that was read.
    if (song.id) songs.set(song.id, { ...song, timelineItems: [...(song.timelineItems ?? [])] });
  }
  for (const item of timeline) {
    for (const { song, order } of item.songAssignments ?? []) {
      if (!song?.id) continue;
      // A song has at most one place in each part. With order 1 in "dance" and 4 in "party" it
      // gets two places; a second assignment within "dance" would be passed over.
      const place: SongPlace = { id: `${item.id}:${song.id}`, timelineItemId: item.id, order };
      const known = songs.get(song.id);
      if (!known) songs.set(song.id, { ...song, timelineItems: [place] });
      else if (!known.timelineItems.some(({ timelineItemId }) => timelineItemId === item.id)) {
        known.timelineItems.push(place);
      }
    }
  }
  return [...songs.values()];
}
